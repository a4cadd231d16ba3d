import QtQuick
import Orvo.Kit

/// The one-pixel line between the parts of the shell.
Rectangle {
    implicitWidth: 1
    implicitHeight: 1
    color: Theme.dark ? Theme.bg4 : "#E2E2E5"
}
