import QtQuick
import Orvo.Kit

/// The thin line between two settings.
Rectangle {
    width: parent ? parent.width : 0
    height: 1
    color: Theme.borderDefault
}
