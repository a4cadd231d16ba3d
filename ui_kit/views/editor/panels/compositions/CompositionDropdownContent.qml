pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorModel
import Orvo.EditorPanels
import Orvo.Kit

/// The compositions of a recording, to choose among and to change.
SearchPickerList {
    id: root

    /// Of EditorComposition.
    required property var compositions
    required property string currentId
    property editorStrings strings

    signal renameRequested(id: string, name: string)
    signal duplicated(id: string)
    signal exported(id: string)
    signal deleted(id: string)

    items: root.compositions
    showSearchField: root.compositions.length > 8
    hint: root.strings.searchCompositions
    emptyTitle: root.strings.noCompositionsFound
    emptySubtitle: root.strings.tryDifferentSearch
    textOf: composition => composition.name
    delegate: CompositionCard {
        id: card

        required property editorComposition modelData

        objectName: "composition" + card.modelData.id
        width: ListView.view.width
        title: card.modelData.name
        isOriginal: card.modelData.isOriginal
        isSelected: card.modelData.id === root.currentId
        isHighlighted: ListView.isCurrentItem
        selectionMode: true
        searchQuery: root.query
        padding: 8
        horizontalPadding: 12
        backgroundColor: Theme.bg1
        onClicked: root.selected(card.modelData)
        onRenameRequested: root.renameRequested(card.modelData.id, card.modelData.name)
        onDuplicated: root.duplicated(card.modelData.id)
        onExported: root.exported(card.modelData.id)
        onDeleted: root.deleted(card.modelData.id)
    }
}
