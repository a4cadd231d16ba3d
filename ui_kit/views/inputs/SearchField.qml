pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A search box with a clear button. With a `matchCount` it finds in a text: it counts the results, Enter and
/// Shift+Enter go through them, Escape ends the search.
FieldScope {
    id: root

    property alias text: field.text
    property alias cursorPosition: field.cursorPosition
    readonly property alias selectedText: field.selectedText
    property string hint
    property bool autofocus: false
    /// The number of results. Below 0: the box only searches and shows no counter.
    property int matchCount: -1
    /// The place of the current result, from 0.
    property int currentMatchIndex: 0
    property bool pill: false
    property color backgroundColor: Theme.bg1
    property int iconSize: OrvoIconSize.Regular
    readonly property bool hasFocus: field.activeFocus

    /// After every change of the text, whoever made it.
    signal changed(string text)
    signal previousMatch
    signal nextMatch
    signal close

    /// Empties the box and, when it finds in a text, ends that.
    function clear() {
        field.text = "";
        if (!values.finds)
            return;
        root.focus = false;
        root.close();
    }

    function selectAll() {
        field.selectAll();
    }

    implicitWidth: 240
    implicitHeight: 36
    Component.onCompleted: if (root.autofocus)
        field.forceActiveFocus()

    QtObject {
        id: values

        readonly property bool finds: root.matchCount >= 0
    }

    Rectangle {
        anchors.fill: parent
        radius: root.pill ? 18 : 12
        color: Theme.dark && field.activeFocus ? Theme.bg2 : root.backgroundColor

        Behavior on color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 120
                easing.type: Easing.OutQuad
            }
        }
    }
    FieldArea {
        height: parent.height
        width: buttons.x
        input: field
    }
    OrvoIcon {
        id: icon

        anchors.verticalCenter: parent.verticalCenter
        x: 12
        name: "search"
        size: root.iconSize
        color: Theme.textSecondary
    }
    LineInput {
        id: field

        objectName: "field"
        anchors.verticalCenter: parent.verticalCenter
        anchors.left: icon.right
        anchors.leftMargin: 8
        anchors.right: buttons.left
        focus: true
        activeFocusOnTab: true
        Accessible.role: Accessible.EditableText
        Accessible.name: root.hint !== "" ? root.hint : "Search"
        onTextChanged: root.changed(field.text)
        Keys.onPressed: event => {
            if (!values.finds)
                return;
            event.accepted = true;
            if (event.key === Qt.Key_Escape)
                root.clear();
            else if (event.key !== Qt.Key_Return && event.key !== Qt.Key_Enter)
                event.accepted = false;
            else if (event.modifiers & Qt.ShiftModifier)
                root.previousMatch();
            else
                root.nextMatch();
        }
    }
    OrvoText {
        anchors.fill: field
        visible: field.text === "" && field.preeditText === ""
        color: Theme.textSecondary
        elide: Text.ElideRight
        text: root.hint
    }
    Row {
        id: buttons

        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter
        visible: field.text !== ""
        width: visible ? implicitWidth : 0

        Lazy {
            anchors.verticalCenter: parent.verticalCenter
            active: values.finds

            IndexNavigator {
                id: place

                currentIndex: root.currentMatchIndex
                total: root.matchCount
                onPrevious: root.previousMatch()
                onNext: root.nextMatch()

                RestingSpeech {
                    text: field.text === "" ? "" : place.text
                }
            }
        }
        OrvoButton {
            objectName: "clear"
            anchors.verticalCenter: parent.verticalCenter
            size: ButtonSize.Small
            variant: ButtonVariant.Ghost
            icon: "close"
            Accessible.name: "Clear"
            onClicked: root.clear()
        }
    }
}
