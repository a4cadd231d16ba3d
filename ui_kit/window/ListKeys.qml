import QtQuick
import Orvo.Kit

/// The arrow keys of a page's list: Up and Down ask for the row so many places further down.
Item {
    id: root

    signal stepped(places: int)

    PageKey {
        key: Qt.Key_Up
        repeats: true
        onPressed: root.stepped(-1)
    }
    PageKey {
        key: Qt.Key_Down
        repeats: true
        onPressed: root.stepped(1)
    }
}
