pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorShell
import Orvo.Kit

/// Finds text in the transcript. Closed, it is a small button.
Item {
    id: root

    required property SearchSteps search
    /// How wide it is while open.
    required property real openWidth
    property string hint: "Search"

    function open() {
        values.open = true;
        fieldSlot.item?.forceActiveFocus();
        (fieldSlot.item as SearchField)?.selectAll();
    }

    implicitWidth: values.open ? root.openWidth : values.closedWidth
    implicitHeight: 36
    clip: values.open  // Closed, it has its ring around it.

    Behavior on implicitWidth {
        NumberAnimation {
            duration: Motion.reduced ? 0 : 180
            easing.type: Easing.OutCubic
        }
    }

    QtObject {
        id: values

        property bool open: false
        readonly property real closedWidth: Math.ceil(TextStyles.widest(TextStyles.bodyRegularM, [root.hint])) + 48

        function close() {
            values.open = false;
            root.search.search("");
        }
    }
    Lazy {
        id: fieldSlot

        width: root.openWidth
        height: 36
        active: values.open

        SearchField {
            id: field

            objectName: "transcriptSearch"
            hint: root.hint
            autofocus: true
            pill: true
            iconSize: OrvoIconSize.Small
            backgroundColor: Theme.hoverElevation(Theme.panelBg)
            matchCount: root.search.count
            currentMatchIndex: root.search.current
            onChanged: text => root.search.search(text)
            onNextMatch: root.search.next()
            onPreviousMatch: root.search.previous()
            onClose: values.close()
            onHasFocusChanged: if (!field.hasFocus && Window.active && field.text === "")
                values.close()
        }
    }
    PressArea {
        id: button

        objectName: "openSearch"
        width: values.closedWidth
        height: 36
        visible: !values.open
        Accessible.role: Accessible.Button
        Accessible.name: root.hint
        Accessible.onPressAction: root.open()
        onClicked: root.open()

        Rectangle {
            anchors.fill: parent
            radius: 18
            color: button.hovered ? Theme.hoverBg : "transparent"
        }
        Row {
            x: 12
            height: parent.height
            spacing: 8

            OrvoIcon {
                anchors.verticalCenter: parent.verticalCenter
                name: "search"
                size: OrvoIconSize.Small
                color: button.hovered ? Theme.textPrimary : Theme.textSecondary
            }
            OrvoText {
                anchors.verticalCenter: parent.verticalCenter
                color: button.hovered ? Theme.textPrimary : Theme.textSecondary
                text: root.hint
            }
        }
    }
}
