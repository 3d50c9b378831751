"""Opens pages in Chromium 102, the oldest web view that the screens must run in, and prints their script errors.

Takes JSON: {address: an expression that is true once the page shows what it is for}. Prints one line of JSON:
{address: [error, ...]}. Run it with the system's own Python, which has
PyQt6 from the Debian package python3-pyqt6.qtwebengine, under xvfb-run: without a display it draws no 3D.
"""
import json
import os
import sys

os.environ["QTWEBENGINE_CHROMIUM_FLAGS"] = "--no-sandbox --disable-background-networking --ignore-gpu-blocklist"

from PyQt6.QtCore import QTimer, QUrl
from PyQt6.QtWebEngineCore import QWebEnginePage
from PyQt6.QtWebEngineWidgets import QWebEngineView
from PyQt6.QtWidgets import QApplication

# A page has started when nothing of this has changed for a while.
STATE = "document.readyState + performance.getEntriesByType('resource').length + document.body?.innerText"
EVERY = 500  # ms
QUIET = 6  # looks without a change
PATIENCE = 360  # looks in all: every page starts at once, the 3D ones without a graphics card


class Page(QWebEnginePage):
    def __init__(self, parent, errors):
        super().__init__(parent)
        self.errors = errors

    def javaScriptConsoleMessage(self, level, message, line, source):
        if level == QWebEnginePage.JavaScriptConsoleMessageLevel.ErrorMessageLevel:
            self.errors.append(f"{message} ({source}:{line})")


class View(QWebEngineView):
    def __init__(self, address, drawn, errors):
        super().__init__()
        self.question = f"({drawn}) ? {STATE} : ''"
        self.errors = errors
        self.state = None
        self.quiet = 0
        self.setPage(Page(self, errors))
        self.loadFinished.connect(lambda ok: ok or errors.append("The page did not load"))
        self.resize(390, 844)
        self.load(QUrl(address))
        self.show()

    def look(self):
        self.page().runJavaScript(self.question, self.compare)

    def compare(self, state):
        self.quiet = self.quiet + 1 if state and state == self.state else 0
        self.state = state


app = QApplication(sys.argv[:1])
pages = json.loads(sys.argv[1])
found = {address: [] for address in pages}
views = [View(address, pages[address], errors) for address, errors in found.items()]
looks = 0


def look():
    global looks
    looks += 1
    restless = [view for view in views if view.quiet < QUIET]
    if restless and looks < PATIENCE:
        for view in restless:
            view.look()
        return
    for view in restless:
        view.errors.append("The page did not come to rest" if view.state else "The page drew nothing")
    print(json.dumps(found))
    sys.stdout.flush()
    # Taking the engine down in order may hang.
    os._exit(0)


timer = QTimer()
timer.timeout.connect(look)
timer.start(EVERY)
app.exec()
