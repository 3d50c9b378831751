"""Opens pages in Chromium 102, the oldest web view that the screens must run in, and prints their script errors.

Takes JSON: {address: an expression}. A page has started when the expression's value has not changed for a while; it is
empty until the page shows what it is for. Prints one line of JSON: {address: [error, ...]}. Run it with the system's own
Python, which has PyQt6 from the Debian package python3-pyqt6.qtwebengine, under xvfb-run: without a display it draws no 3D.
"""
import json
import os
import sys

os.environ["QTWEBENGINE_CHROMIUM_FLAGS"] = "--no-sandbox --disable-background-networking --ignore-gpu-blocklist"

from PyQt6.QtCore import QTimer, QUrl
from PyQt6.QtWebEngineCore import QWebEnginePage
from PyQt6.QtWebEngineWidgets import QWebEngineView
from PyQt6.QtWidgets import QApplication

EVERY = 500  # ms
QUIET = 6  # looks without a change
PATIENCE = 240  # looks for each page, the 3D ones without a graphics card
AT_ONCE = 4


class Page(QWebEnginePage):
    def __init__(self, parent, errors):
        super().__init__(parent)
        self.errors = errors

    def javaScriptConsoleMessage(self, level, message, line, source):
        if level == QWebEnginePage.JavaScriptConsoleMessageLevel.ErrorMessageLevel:
            self.errors.append(f"{message} ({source}:{line})")


class View(QWebEngineView):
    def __init__(self, address):
        super().__init__()
        self.errors = found[address]
        self.question = pages[address]
        self.state = None
        self.quiet = 0
        self.looks = 0
        self.setPage(Page(self, self.errors))
        self.loadFinished.connect(lambda ok: ok or self.errors.append("The page did not load"))
        self.resize(390, 844)
        self.load(QUrl(address))
        self.show()
        QTimer.singleShot(EVERY, self.look)

    def look(self):
        self.looks += 1
        self.page().runJavaScript(self.question, self.compare)

    def compare(self, state):
        self.quiet = self.quiet + 1 if state and state == self.state else 0
        self.state = state
        if self.quiet < QUIET and self.looks < PATIENCE:
            QTimer.singleShot(EVERY, self.look)
            return
        if self.quiet < QUIET:
            self.errors.append("The page did not come to rest" if state else "The page drew nothing")
        open_views.remove(self)
        self.close()
        self.deleteLater()
        start_some()


app = QApplication(sys.argv[:1])
pages = json.loads(sys.argv[1])
found = {address: [] for address in pages}
waiting = list(pages)
open_views = []


def start_some():
    while waiting and len(open_views) < AT_ONCE:
        open_views.append(View(waiting.pop(0)))
    if not open_views:
        print(json.dumps(found))
        sys.stdout.flush()
        # Taking the engine down in order may hang.
        os._exit(0)


start_some()
app.exec()
