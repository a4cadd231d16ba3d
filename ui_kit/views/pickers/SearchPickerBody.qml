import QtQuick
import Orvo.Kit

/// Type to filter, choose with the arrow keys, pick with Enter, leave with Escape. The one view inside shows the
/// results; a ListView there follows the keys with `currentIndex: picker.highlightedIndex`.
FocusScope {
    id: root

    default property alias results: slot.content
    property string hint
    /// The number of rows that the keys go through.
    required property int itemCount
    property bool showSearchField: true
    /// Left and right are keys of the picker once the field has lost the focus.
    property bool horizontal: false
    /// The height of the results. 0: what is left.
    property real resultsHeight: 0
    property int searchFieldPadding: 4
    property color searchFieldColor: Theme.bg1
    /// What Enter picks while no row is highlighted. -1: nothing.
    property int defaultIndex: -1
    readonly property alias query: field.text
    /// -1: none.
    readonly property alias highlightedIndex: values.highlighted

    signal activated(index: int)
    signal dismissed
    /// -1 for left, 1 for right.
    signal movedSideways(step: int)

    QtObject {
        id: values

        property int highlighted: -1

        function move(step: int) {
            if (root.itemCount > 0)
                values.highlighted = values.highlighted < 0 ? (step > 0 ? 0 : root.itemCount - 1) : Math.max(0, Math.min(root.itemCount - 1, values.highlighted + step));
        }
        function pick() {
            const index = values.highlighted >= 0 ? values.highlighted : root.defaultIndex;
            if (index >= 0)
                root.activated(index);
        }
        function down() {
            if (field.hasFocus && root.horizontal)
                rest.forceActiveFocus();
            values.move(1);
        }
        function up() {
            if (!root.showSearchField || !root.horizontal || field.hasFocus || values.highlighted > 0)
                return values.move(-1);
            values.highlighted = -1;
            field.forceActiveFocus();
        }
        function sideways(event: var, step: int) {
            event.accepted = root.horizontal && !field.hasFocus;
            if (event.accepted)
                root.movedSideways(step);
        }
    }

    implicitWidth: 300
    implicitHeight: slot.y + (root.resultsHeight > 0 ? root.resultsHeight : slot.implicitHeight)
    onItemCountChanged: values.highlighted = Math.min(values.highlighted, root.itemCount - 1)
    Component.onCompleted: if (!root.showSearchField)
        rest.forceActiveFocus()
    Keys.onDownPressed: values.down()
    Keys.onUpPressed: values.up()
    Keys.onReturnPressed: values.pick()
    Keys.onEnterPressed: values.pick()
    Keys.onEscapePressed: root.dismissed()
    Keys.onLeftPressed: event => values.sideways(event, -1)
    Keys.onRightPressed: event => values.sideways(event, 1)

    // Holds the focus while the field doesn't.
    Item {
        id: rest
    }
    SearchField {
        id: field

        objectName: "pickerField"
        visible: root.showSearchField
        focus: root.showSearchField
        x: root.searchFieldPadding
        y: root.searchFieldPadding
        width: parent.width - 2 * x
        hint: root.hint
        autofocus: root.showSearchField
        backgroundColor: root.searchFieldColor
        onChanged: values.highlighted = -1
        onCursorPositionChanged: values.highlighted = -1
        onSelectedTextChanged: values.highlighted = -1
    }
    ContentBox {
        id: slot

        y: root.showSearchField ? field.height + 2 * root.searchFieldPadding : 0
        width: parent.width
        height: parent.height - y
    }
}
