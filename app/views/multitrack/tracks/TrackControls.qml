pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.MultitrackViews

/// The head of a track's lane: its name, which also drags the track along the timeline, its gain, and what can be
/// done with it.
Rectangle {
    id: root

    required property MultitrackCubit multitrack
    required property TrackLanes lanes
    required property trackLane lane
    required property bool editable
    required property bool canSlide
    property string onboardingId

    readonly property string trackId: root.lane.track.id

    width: 148
    height: 104
    radius: 8
    color: "transparent"
    border.color: root.lanes.activeId === root.trackId ? Theme.brandPrimary : Theme.borderDefault
    Accessible.role: Accessible.Grouping
    Accessible.name: root.lane.track.name

    QtObject {
        id: values

        readonly property color nameColor: SpeakerPalette.nameOn(Theme.bg2, root.lane.color)
        readonly property string level: TrackValues.dereverbName(root.lane.track.dereverb)
        readonly property string reverb: root.lane.track.dereverb > 0 ? "Reverb " + values.level : ""
    }
    OnboardingTarget {
        stepId: root.onboardingId
    }
    // Above the controls: what lies below them hears of no press that they take.
    Item {
        anchors.fill: parent
        z: 1

        PointHandler {
            onActiveChanged: if (active)
                root.lanes.select(root.trackId)
        }
    }
    Item {
        id: label

        objectName: "track-label-" + root.trackId
        x: 8
        y: 6
        width: root.width - 16
        height: 20

        OrvoIcon {
            id: icon

            z: 1  // The name's field reaches under it.
            anchors.verticalCenter: parent.verticalCenter
            name: "equalizer"
            size: OrvoIconSize.Small
            color: values.nameColor
        }
        Connections {
            target: root.multitrack as QtObject

            function onRenameFailed() {
                name.revert();
            }
        }
        InlineEditableText {
            id: name

            objectName: "track-title-" + root.trackId
            x: 20
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - x - (reverb.visible ? reverb.width + 6 : 0)
            doubleTapToEdit: root.editable
            enabled: root.editable
            maxLines: 1
            look: TextStyles.bodyMediumS
            color: values.nameColor
            text: root.lane.track.name
            onSubmitted: text => root.multitrack.renameTrack(root.trackId, text)
        }
        OrvoText {
            id: reverb

            objectName: "track-dereverb-" + root.trackId
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            // The name comes first: this takes what it leaves, and then says the level alone.
            width: Math.min(implicitWidth, parent.width - name.x - name.implicitWidth - 6)
            visible: values.reverb !== "" && width > 40 && !name.hasFocus
            horizontalAlignment: Text.AlignRight
            elide: Text.ElideRight
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: values.reverb + "\u009C" + values.level
            Accessible.name: values.reverb
        }
        HoverTip {
            anchors.fill: parent
            enabled: !name.hasFocus
            text: root.lane.track.name + (values.reverb ? "\n" + values.reverb : "") + (root.editable ? "\nDouble-click to rename" : "")
        }
        HoverHandler {
            cursorShape: name.hasFocus ? Qt.IBeamCursor : root.canSlide ? Qt.OpenHandCursor : Qt.ArrowCursor
        }
        CarryHandler {
            id: slide

            property real slidBy: 0

            enabled: root.canSlide && !name.hasFocus
            yAxis.enabled: false
            onPickedUp: {
                slide.slidBy = 0;
                root.lanes.beginSlide(root.trackId);
            }
            onPutDown: root.lanes.endSlide(root.trackId)
            onGivenUp: root.lanes.cancelSlide(root.trackId)
            onActiveTranslationChanged: if (slide.active) {
                root.slid(slide.activeTranslation.x - slide.slidBy);
                slide.slidBy = slide.activeTranslation.x;
            }
        }
    }
    Item {
        x: 8
        y: 28
        width: root.width - 16
        height: 16

        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: "Gain"
        }
        OrvoText {
            objectName: "track-gain-text-" + root.trackId
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyRegularXS
            text: TrackValues.gainText(root.lane.gain)
        }
    }
    OrvoVolumeSlider {
        objectName: "track-gain-" + root.trackId
        x: 8
        y: 42
        width: root.width - 16
        enabled: root.editable
        step: 0.025
        notch: 0.5
        label: root.lane.track.name + " gain"
        valueText: TrackValues.gainText(root.lane.gain)
        minimumValue: -20
        maximumValue: 20
        value: TrackValues.sliderOf(root.lane.gain)
        onChanged: value => root.lanes.previewGain(root.trackId, TrackValues.gainAt(value))
        onChangeEnd: value => root.lanes.commitGain(root.trackId, TrackValues.gainAt(value))
    }
    Row {
        x: 8
        y: 73
        spacing: 4

        TrackAction {
            objectName: "track-solo-" + root.trackId
            width: 41
            icon: "headphone"
            name: root.lane.track.name + " solo"
            usable: root.editable
            isToggle: true
            active: root.multitrack.soloTrackId === root.trackId
            activeColor: root.lane.color
            tooltip: active ? "Hear all tracks again" : "Listen to this track alone without changing your mix"
            onClicked: root.multitrack.toggleSolo(root.trackId)
        }
        TrackAction {
            objectName: "track-mute-" + root.trackId
            width: 42
            icon: active ? "volume_mute" : "volume_full"
            name: root.lane.track.name + " mute"
            usable: root.editable
            isToggle: true
            active: root.lane.track.muted
            tooltip: active ? "Put this track back in the mix" : "Leave this track out of the mix"
            onClicked: root.multitrack.setMuted(root.trackId, !active)
        }
        TrackAction {
            objectName: "track-menu-" + root.trackId
            width: 41
            icon: "dots_menu"
            name: root.lane.track.name + " actions"
            usable: root.editable
            tooltip: "More"
            onClicked: menu.toggle()

            ActionPopover {
                id: menu

                groups: [[
                        {
                            icon: "edit",
                            label: "Rename",
                            onTap: () => name.edit()
                        }
                    ], [
                        {
                            icon: "trash",
                            label: "Delete track",
                            isDestructive: true,
                            enabled: root.editable && root.lanes.count > 1,
                            onTap: () => root.lanes.remove(root.trackId)
                        }
                    ]]
            }
        }
    }

    /// The hand moved the track by so many pixels.
    signal slid(pixels: real)
}
