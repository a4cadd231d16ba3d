pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppEditorPage
import Orvo.EditorModel
import Orvo.EditorPlayer
import Orvo.EditorTranscript
import Orvo.EditorViews
import Orvo.Kit

/// Stands in the transcript for sound from a file. A click plays from there, a pull to the side looks through it,
/// and a pull up or down, or at the grip, takes it to another place.
MouseArea {
    id: root

    required property EditorPageParts parts
    required property EditorTranscriptViewerArea viewer
    property transcriptSegment segment
    /// Keys mean it, alone or with the words around it.
    property bool selected

    readonly property bool lifted: hand.carries && hand.lifts

    function partAt(x: real): real {
        return root.width > 6 ? Math.max(0, Math.min(1, (x - 3) / (root.width - 6))) : 0;
    }

    /// Whoever listens to it means it with the next key.
    function hear(go: var) {
        go();
        root.viewer.placeCaret(root.segment.index);
    }

    objectName: "importedAudio"
    implicitHeight: 48
    cursorShape: hand.carries && !hand.lifts ? Qt.ClosedHandCursor : Qt.ArrowCursor
    opacity: root.lifted ? 0.3 : 1
    Accessible.role: Accessible.Button
    Accessible.name: sound.name
    Accessible.selected: root.selected
    Accessible.onPressAction: root.hear(() => sound.seek(0))
    onPressed: root.viewer.clearSelection()
    onClicked: mouse => root.hear(() => sound.seek(root.partAt(mouse.x)))

    Behavior on opacity {
        enabled: !Motion.reduced

        NumberAnimation {
            duration: 120
        }
    }
    ImportedAudio {
        id: sound

        parts: root.parts
        segment: root.segment
    }
    HoverHandler {
        id: hover
    }
    // Its first pull decides once what is in the hand: the sound, or the place from which it is heard.
    CarryHandler {
        id: hand

        property bool lifts: false

        onPickedUp: {
            const pressed = hand.centroid.pressPosition;
            const way = Qt.vector2d(hand.centroid.position.x - pressed.x, hand.centroid.position.y - pressed.y);
            hand.lifts = !sound.seekable || Math.abs(way.y) > Math.abs(way.x) || grip.contains(root.mapToItem(grip, pressed));
            if (hand.lifts)
                root.viewer.imports.start(root.segment.index);
        }
        onMoved: at => hand.lifts ? root.viewer.imports.move(at) : sound.scrub(root.partAt(root.mapFromItem(null, at).x))
        onPutDown: hand.lifts ? root.viewer.imports.drop() : root.hear(() => sound.endScrub())
        onGivenUp: hand.lifts ? root.viewer.imports.cancel() : sound.endScrub()
    }
    Rectangle {
        id: body

        anchors.fill: parent
        radius: 12
        color: root.selected ? Theme.brandSelection : hover.hovered ? Theme.bg2 : Theme.bg1

        Behavior on color {
            enabled: !Motion.reduced

            ColorAnimation {
                duration: 120
            }
        }
    }
    Item {
        id: played

        component Fill: Rectangle {
            height: played.height
            gradient: Gradient {
                GradientStop {
                    position: 0
                    color: sound.topColor
                }
                GradientStop {
                    position: 1
                    color: sound.bottomColor
                }
            }
        }

        readonly property real end: sound.progress >= 0.995 ? width : width * sound.progress
        readonly property real edge: played.end < width ? Math.min(2, played.end) : 0

        x: 3
        y: 3
        width: parent.width - 6
        height: parent.height - 6

        // Its corners are rounder at the chip's ends than where it moves along.
        Item {
            width: played.end - played.edge
            height: parent.height
            clip: true

            Fill {
                width: played.width
                radius: 10
            }
        }
        Item {
            x: played.end - width
            width: played.edge
            height: parent.height
            clip: true

            Fill {
                x: -10
                width: 10 + played.edge
                radius: 2
            }
        }
    }
    OrvoIconButton {
        id: grip

        objectName: "moveImport"
        x: 8
        anchors.verticalCenter: parent.verticalCenter
        size: OrvoIconButtonSize.Inline
        icon: "drag_gripper"
        tooltip: "Drag to position in transcript"
        draggable: true
    }
    OrvoText {
        anchors.verticalCenter: parent.verticalCenter
        x: 40
        width: length.x - 8 - x
        look: TextStyles.bodyRegularS
        elide: Text.ElideRight
        text: sound.name
    }
    OrvoText {
        id: length

        objectName: "importLength"
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: options.left
        anchors.rightMargin: 8
        look: TextStyles.bodyRegularXS
        color: Theme.textSecondary
        text: sound.length
    }
    OrvoIconButton {
        id: options

        objectName: "importOptions"
        anchors.right: parent.right
        anchors.rightMargin: 8
        anchors.verticalCenter: parent.verticalCenter
        width: hover.hovered || menu.shown ? implicitWidth : 0
        visible: width > 0
        size: OrvoIconButtonSize.Inline
        icon: "dots_menu"
        tooltip: "Imported audio options"
        onClicked: menu.toggle()

        Behavior on width {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 150
                easing.type: Easing.InOutQuad
            }
        }

        ActionPopover {
            id: menu

            groups: [[{
                        icon: "volume_full",
                        label: "Adjust",
                        onTap: () => Qt.callLater(level.show)
                    }, {
                        icon: "trash",
                        label: "Delete",
                        isDestructive: true,
                        onTap: () => sound.remove()
                    }]]
        }
    }
    PickerPopover {
        id: level

        anchor: root
        alignment: PickerPopover.TopRight
        offset: Qt.point(0, 4)
        minimumWidth: 320
        maximumWidth: 320
        onClosed: sound.endGainPreview()

        PickerPopoverContent {
            contentWidth: 320

            ChannelGainPopup {
                label: "Imported audio"
                icon: "music_note"
                gainDb: sound.gainDb()
                onPreviewed: gainDb => sound.previewGain(gainDb)
                onCommitted: gainDb => sound.commitGain(gainDb)
            }
        }
    }
    // Under the pointer while it is on its way.
    Rectangle {
        readonly property point at: hand.centroid.scenePosition

        parent: root.Window.contentItem
        x: at.x + 14
        y: at.y + 16
        visible: root.lifted
        opacity: 0.9
        width: Math.min(260, preview.implicitWidth + 40)
        height: preview.height + 8
        radius: 12
        color: Theme.bg1

        OrvoIcon {
            x: 8
            anchors.verticalCenter: parent.verticalCenter
            name: "drag_gripper"
            size: OrvoIconSize.Small
            color: Theme.textPrimary
        }
        OrvoText {
            id: preview

            x: 32
            y: 4
            width: parent.width - 40
            look: TextStyles.bodyRegularS
            elide: Text.ElideRight
            text: sound.name
        }
    }
}
