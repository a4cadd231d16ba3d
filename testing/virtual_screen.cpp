/*
 * Runs a private Xvfb server as a child process and works on its windows through one Xlib
 * connection. The constructor points DISPLAY at that server for the whole process, so it must run
 * before other code opens its own connection. The other methods share the connection and name
 * windows by their X ids, which findWindow() can look up by title.
 */
#include "testing/virtual_screen.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>

#include <stdexcept>

static Display* display(void* of) { return static_cast<Display*>(of); }

VirtualScreen::VirtualScreen() {
  // With -displayfd 1, the server picks a free display number and writes it to its standard output
  // once it accepts connections.
  server_.start(QStringLiteral("Xvfb"),
                {QStringLiteral("-displayfd"), QStringLiteral("1"), QStringLiteral("-screen"),
                 QStringLiteral("0"), QStringLiteral("1280x800x24")});
  if (server_.waitForReadyRead(20000)) {
    // A line "99\n" becomes ":99", which XOpenDisplay(nullptr) then reads from the environment.
    qputenv("DISPLAY", ":" + server_.readLine().trimmed());
    display_ = XOpenDisplay(nullptr);
  }
  // Without a window manager, windows name properties that don't exist here.
  XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
  if (!display_) throw std::runtime_error("The virtual screen doesn't start");
}

VirtualScreen::~VirtualScreen() {
  // Goes before the kill: Xlib ends the whole process when it finds its connection broken.
  XCloseDisplay(display(display_));
  server_.kill();
  server_.waitForFinished();
}

unsigned long VirtualScreen::openWindow(QSize size) {
  auto* on = display(display_);
  const auto window =
      XCreateSimpleWindow(on, DefaultRootWindow(on), 0, 0, size.width(), size.height(), 0, 0, 0);
  XMapWindow(on, window);
  // Returns only once the server has handled both requests, so other connections can find the
  // window.
  XSync(on, false);
  return window;
}

QImage VirtualScreen::picture(unsigned long window) const {
  auto* on = display(display_);
  XWindowAttributes shape;
  XGetWindowAttributes(on, window, &shape);
  auto* image = XGetImage(on, window, 0, 0, shape.width, shape.height, AllPlanes, ZPixmap);
  if (!image) return {};
  // The inner QImage only borrows Xlib's buffer, so the deep copy must come before XDestroyImage()
  // frees it.
  const auto copy = QImage(reinterpret_cast<uchar*>(image->data), image->width, image->height,
                           image->bytes_per_line, QImage::Format_RGB32)
                        .copy();
  XDestroyImage(image);
  return copy;
}

unsigned long VirtualScreen::findWindow(const QByteArray& title) const {
  auto* on = display(display_);
  Window root, parent, found = 0, *windows = nullptr;
  unsigned count = 0;
  // Lists direct children of the root from bottom to top, so among equal titles the topmost
  // viewable window wins; 0 means none.
  XQueryTree(on, DefaultRootWindow(on), &root, &parent, &windows, &count);
  for (unsigned i = 0; i < count; i++) {
    XWindowAttributes shape{};
    XTextProperty name{};
    if (!XGetWindowAttributes(on, windows[i], &shape) || shape.map_state != IsViewable) continue;
    if (!XGetWMName(on, windows[i], &name)) continue;
    if (title == reinterpret_cast<const char*>(name.value)) found = windows[i];
    XFree(name.value);
  }
  XFree(windows);
  return found;
}

void VirtualScreen::askToClose(unsigned long window) const {
  auto* on = display(display_);
  XEvent event{};
  event.xclient.type = ClientMessage;
  event.xclient.window = window;
  event.xclient.message_type = XInternAtom(on, "WM_PROTOCOLS", false);
  event.xclient.format = 32;
  event.xclient.data.l[0] = long(XInternAtom(on, "WM_DELETE_WINDOW", false));
  // With an empty event mask, this goes to the client that created the window, which decides
  // whether to close.
  XSendEvent(on, window, false, NoEventMask, &event);
  XSync(on, false);
}
