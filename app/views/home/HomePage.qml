import QtQuick
import Orvo.AppState
import Orvo.Kit

/// The first screen of a signed-in account.
Rectangle {
    id: root

    required property WindowHolders holders

    color: Theme.bg0

    OrvoText {
        anchors.centerIn: parent
        look: TextStyles.headerM
        text: "Tambrel Studio"
    }
}
