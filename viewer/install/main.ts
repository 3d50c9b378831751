// Install one by one: the next item, where it goes, done. The folders, each importing only those below it:
//
//   input/      the tables of clicks, keys, Back and the app's pushes
//   bars/       the layout, the head, the filter bar, the tabs, the bottom bar and the jump list
//   drawing/    the item's wiring page with the team marks, or its card
//   position/   the item on its plate or door with dimensions; the measured plate
//   model/      the item in 3D
//   notes/      the item's notes
//   queue/      Installed and Undo on their way to the server; the panels installed together
//   list/       the panels and their items: loading, polling, stepping
//   base/       texts, elements, toast, sheet, storage, calls to the app
import '../kit/theme.css';
