"""Opens pages in Chromium 102, the oldest web view that the screens must run in, and prints their script errors.

Takes addresses; prints one line of JSON: {address: [error, ...]}. Run it with the system's own Python, which has
PyQt6 from the Debian package python3-pyqt6.qtwebengine.
"""
import json
import os
import sys

os.environ["QT_QPA_PLATFORM"] = "offscreen"
os.environ["QTWEBENGINE_CHROMIUM_FLAGS"] = "--no-sandbox --disable-background-networking --ignore-gpu-blocklist"

from PyQt6.QtCore import QTimer, QUrl
from PyQt6.QtWebEngineCore import QWebEnginePage
from PyQt6.QtWebEngineWidgets import QWebEngineView
from PyQt6.QtWidgets import QApplication

# How long a page may take to start, in ms. Its errors show while it does.
PATIENCE = 8000


class Page(QWebEnginePage):
    def __init__(self, parent, errors):
        super().__init__(parent)
        self.errors = errors

    def javaScriptConsoleMessage(self, level, message, line, source):
        if level == QWebEnginePage.JavaScriptConsoleMessageLevel.ErrorMessageLevel:
            self.errors.append(f"{message} ({source}:{line})")


app = QApplication(sys.argv[:1])
found = {}
views = []
for address in sys.argv[1:]:
    errors = found[address] = []
    view = QWebEngineView()
    view.setPage(Page(view, errors))
    view.resize(390, 844)
    view.loadFinished.connect(lambda ok, errors=errors: ok or errors.append("The page did not load"))
    view.load(QUrl(address))
    view.show()
    views.append(view)
QTimer.singleShot(PATIENCE, app.quit)
app.exec()
print(json.dumps(found))
sys.stdout.flush()
# Taking the engine down in order may hang without a display.
os._exit(0)
