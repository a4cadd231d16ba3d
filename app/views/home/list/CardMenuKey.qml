import QtQuick
import Orvo.AppState
import Orvo.Kit

/// The Menu key opens the menu of the card that is selected. A page that lies over the selected one has its own.
PageKey {
    id: root

    required property BaseCard card
    required property DetailPaneCubit detailPane

    enabled: root.card.isSelected && !root.detailPane.isNotEmpty
    key: Qt.Key_Menu
    onPressed: root.card.openMenu()
}
