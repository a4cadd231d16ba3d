pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.Kit

/// The rail of tools at the right edge of an editor, and the panel of the chosen one. A click on the chosen tile
/// collapses the panel.
Item {
    id: root

    default property list<EditorTab> tabs
    property string initialTabId
    property bool collapsed: false
    /// Until then there is only the rail.
    property bool ready: true
    /// Around a panel's header and, unless a tab says otherwise, its body.
    property real horizontalInset: 20
    property real verticalInset: 20
    /// Stands in the band above the panel.
    property Component header
    /// Stands below the panels that have a question. It gets `question` and `feedbackKey`, the tab's id.
    property Component feedbackFooter
    readonly property list<EditorTab> offered: Array.from(root.tabs).filter(tab => tab.body !== null)
    /// The tab whose panel can be seen. Empty while collapsed.
    readonly property string visibleTabId: root.collapsed || values.shown === null ? "" : values.shown.tabId
    /// How much room the band above takes.
    readonly property real bandHeight: 48 + 2 * WindowChrome.stripContentOffset

    function select(tabId: string) {
        if (tabId === values.selectedId)
            return;
        const from = values.tileOf(values.shown);
        values.selectedId = tabId;
        values.glide(from, values.tileOf(values.shown));
        reveal.restart();
    }

    implicitWidth: root.offered.length === 0 ? 0 : root.collapsed ? 56 : 393
    visible: root.offered.length > 0

    Behavior on implicitWidth {
        NumberAnimation {
            duration: Motion.reduced ? 0 : 160
            easing.type: Easing.OutCubic
        }
    }

    QtObject {
        id: values

        property string selectedId: root.initialTabId
        readonly property EditorTab shown: Array.from(root.offered).find(tab => tab.tabId === values.selectedId) ?? root.offered[0] ?? null
        property rect glideFrom
        property rect glideTo
        property real glided: 1
        property real revealed: 1

        function tileOf(tab: EditorTab): rect {
            const tile = tiles.itemAt(Array.from(root.offered).indexOf(tab));
            return tile ? Qt.rect(tile.x, tile.y, 40, 40) : Qt.rect(0, 0, 0, 0);
        }
        function glide(from: rect, to: rect) {
            values.glideFrom = move.running ? SelectionGlide.rect(values.glideFrom, values.glideTo, values.glided) : from;
            values.glideTo = to;
            move.restart();
        }
        function click(tab: EditorTab) {
            if (tab === values.shown) {
                root.collapsed = !root.collapsed;
            } else {
                root.select(tab.tabId);
                root.collapsed = false;
            }
            if (!root.collapsed)
                tab.activated();
            Speech.say(tab.label + (root.collapsed ? " closed" : " opened"));
        }
    }
    NumberAnimation {
        id: move

        target: values
        property: "glided"
        from: 0
        to: 1
        duration: Motion.reduced ? 0 : 320
    }
    NumberAnimation {
        id: reveal

        target: values
        property: "revealed"
        from: 0
        to: 1
        duration: Motion.reduced ? 0 : 320
        easing.type: Easing.OutCubic
    }

    Rectangle {
        anchors.fill: parent
        visible: !root.collapsed
        color: Theme.panelBg

        Rectangle {
            width: 1
            height: parent.height
            color: Theme.borderDefault
        }
        Rectangle {
            y: root.bandHeight - 1
            width: parent.width
            height: 1
            color: Theme.borderDefault
        }
    }
    Item {
        width: parent.width
        height: root.bandHeight
        clip: true
        enabled: !root.collapsed
        opacity: root.collapsed ? 0 : 1

        Lazy {
            width: 393
            height: parent.height
            active: root.header !== null
            view: root.header
        }
    }
    Item {
        id: panels

        y: root.bandHeight
        width: parent.width - 57
        height: parent.height - y
        clip: true
        enabled: !root.collapsed
        visible: opacity > 0
        opacity: root.collapsed ? 0 : 1

        Behavior on opacity {
            NumberAnimation {
                duration: Motion.reduced ? 0 : 160
                easing.type: Easing.OutCubic
            }
        }

        Repeater {
            model: root.offered

            Lazy {
                id: panel

                required property EditorTab modelData
                readonly property bool shown: panel.modelData === values.shown

                objectName: "editor_tab_" + panel.modelData.tabId
                y: (1 - values.revealed) * 8
                width: 336
                height: panels.height
                active: root.ready && (panel.shown || panel.modelData.keepAlive)
                visible: panel.shown
                opacity: values.revealed

                EditorPanel {
                    tab: panel.modelData
                    footer: root.feedbackFooter
                    horizontalInset: root.horizontalInset
                    verticalInset: root.verticalInset
                }
            }
        }
    }
    Rectangle {
        x: parent.width - 56
        y: root.bandHeight
        width: 1
        height: parent.height - y
        visible: !root.collapsed
        color: Theme.borderDefault
    }
    Flickable {
        id: rail

        x: parent.width - 56
        y: root.bandHeight
        width: 56
        height: parent.height - y
        contentHeight: column.height
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height
        clip: interactive

        Rectangle {
            readonly property rect place: SelectionGlide.rect(values.glideFrom, values.glideTo, values.glided)

            objectName: "editor_rail_glide"
            x: column.x + place.x
            y: place.y
            width: place.width
            height: place.height
            visible: move.running
            radius: 8
            color: Theme.bg4
        }
        Column {
            id: column

            x: 8
            topPadding: 12
            bottomPadding: 12
            spacing: 16

            Repeater {
                id: tiles

                model: root.offered

                EditorRailTile {
                    id: tile

                    required property EditorTab modelData

                    objectName: "editor_rail_tile_" + tile.modelData.tabId
                    tab: tile.modelData
                    selected: tile.modelData === values.shown
                    filled: tile.selected && !move.running
                    onClicked: values.click(tile.modelData)
                }
            }
        }
    }
}
