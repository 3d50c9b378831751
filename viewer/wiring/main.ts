// Wire one by one: the wire, its two ends, done. The folders, each importing only those below it:
//
//   input/      the tables of clicks, keys, swipes and Back
//   bars/       the layout, the head, the tools, the page pill, the bottom bar, the jump list and the filter sheet
//   links/      the roads to the 3D page, the submittal and the Notes screen; the route update
//   done/       Done and Undo on their way to the server; the panels wired together
//   drawing/    the wire on its page: boxes, ends on other pages, done wires, picking by a tap
//   marking/    the team marks on that page, with the renumber sheet
//   list/       the panel's wires: names, order, filter, loading, stepping
//   base/       texts, elements, toast, sheet, storage, calls to the app
import '../kit/theme.css';
