import QtQuick
import Orvo.Kit

/// The arrow keys of a page's list: Up and Down ask for the row so many places further down.
Item {
    id: root

    /// Tab leads to it as a whole.
    required property ListView rows

    signal stepped(places: int)

    Component.onCompleted: {
        root.rows.activeFocusOnTab = Qt.binding(() => root.rows.count > 0);
        root.rows.keyNavigationEnabled = false;
    }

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
