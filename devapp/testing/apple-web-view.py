"""Opens pages in WebKitGTK, the nearest that Linux has to the web view of iPhones, and prints their script errors.

Takes and prints the same JSON as old-web-view.py. Run it with the system's own Python, which has WebKitGTK from the
Debian packages gir1.2-webkit2-4.1 and python3-gi, under xvfb-run.
"""
import json
import os
import sys

import gi

gi.require_version("Gtk", "3.0")
gi.require_version("WebKit2", "4.1")
from gi.repository import GLib, Gtk, WebKit2

# Runs before the page's own scripts, in every frame.
LISTEN = """
(() => {
  const found = (window.top.scriptErrors ??= []);
  addEventListener('error', (event) => found.push(String(event.message || 'Not loaded: ' + (event.target.src || event.target.href))), true);
  addEventListener('unhandledrejection', (event) => found.push('Unhandled: ' + (event.reason?.stack || event.reason)));
  addEventListener('securitypolicyviolation', (event) => found.push('Refused: ' + event.violatedDirective + ' ' + event.blockedURI));
  const { error } = console;
  console.error = (...args) => { found.push(args.join(' ')); error.apply(console, args); };
})();
"""
EVERY = 500  # ms
QUIET = 6  # looks without a change
PATIENCE = 240  # looks for each page, the 3D ones without a graphics card
AT_ONCE = 4

pages = json.loads(sys.argv[1])
found = {address: [] for address in pages}
waiting = list(pages)
open_views = 0


class View:
    def __init__(self, address):
        self.address = address
        self.question = f"JSON.stringify([{pages[address]}, window.scriptErrors ?? []])"
        self.state = None
        self.quiet = 0
        self.looks = 0
        content = WebKit2.UserContentManager()
        content.add_script(
            WebKit2.UserScript(
                LISTEN, WebKit2.UserContentInjectedFrames.ALL_FRAMES, WebKit2.UserScriptInjectionTime.START, None, None
            )
        )
        self.web = WebKit2.WebView.new_with_user_content_manager(content)
        self.web.connect("load-failed", lambda *_: found[address].append("The page did not load"))
        self.window = Gtk.Window()
        self.window.set_default_size(390, 844)
        self.window.add(self.web)
        self.window.show_all()
        self.web.load_uri(address)
        GLib.timeout_add(EVERY, self.look)

    def look(self):
        self.looks += 1
        self.web.evaluate_javascript(self.question, -1, None, None, None, self.compare)
        return False

    def compare(self, web, result):
        try:
            state, errors = json.loads(web.evaluate_javascript_finish(result).to_string())
        except GLib.Error as failure:
            state, errors = "", [failure.message]
        self.quiet = self.quiet + 1 if state and state == self.state else 0
        self.state = state
        if self.quiet < QUIET and self.looks < PATIENCE:
            GLib.timeout_add(EVERY, self.look)
            return
        if self.quiet < QUIET:
            errors.append("The page did not come to rest" if state else "The page drew nothing")
        found[self.address] += errors
        self.window.destroy()
        finish_one()


def finish_one():
    global open_views
    open_views -= 1
    start_some()
    if open_views == 0:
        print(json.dumps(found))
        sys.stdout.flush()
        os._exit(0)


def start_some():
    global open_views
    while waiting and open_views < AT_ONCE:
        open_views += 1
        View(waiting.pop(0))


start_some()
Gtk.main()
