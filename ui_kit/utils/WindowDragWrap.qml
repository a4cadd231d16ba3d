import QtQuick
import Orvo.Kit

// Content of a strip along the window's top edge: dragging its empty space moves the window.
Item {
  Loader {
    anchors.fill: parent
    sourceComponent: WindowChrome.dragArea
  }
}
