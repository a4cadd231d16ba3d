import QtQuick
import Orvo.AppState
import Orvo.Kit

/// The Menu key opens the menu of the card that is selected in a list. A page that lies over its page has its own.
PageKey {
    id: root

    required property Item cards
    required property DetailPaneCubit detailPane

    function selectedIn(item: Item): CardArea {
        const card = item as CardArea;
        if (card && card.isSelected && card.visible)
            return card;
        for (let i = 0; i < item.children.length; i++) {
            const found = root.selectedIn(item.children[i]);
            if (found)
                return found;
        }
        return null;
    }

    enabled: !root.detailPane.isNotEmpty
    key: Qt.Key_Menu
    onPressed: {
        const card = root.selectedIn(root.cards);
        if (card)
            card.openMenu();
    }
}
