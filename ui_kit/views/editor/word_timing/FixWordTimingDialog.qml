pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.WordTiming

/// Adjusts where one word begins and ends in its recording, and how loud it is.
FocusScope {
    id: root

    required property WordTimingEdit edit
    readonly property bool finished: root.edit.finished

    /// Escape and a click beside the dialog: what was changed isn't lost without a question.
    function leave() {
        root.edit.leave();
    }

    component SectionHeader: Column {
        id: header

        property string title
        property string description
        default property alias control: controls.data

        width: parent.width
        spacing: 12

        Item {
            width: parent.width
            height: 32

            OrvoText {
                anchors.verticalCenter: parent.verticalCenter
                look: TextStyles.bodyMediumM
                text: header.title
            }
            Row {
                id: controls

                anchors.right: parent.right
            }
        }
        OrvoText {
            width: parent.width
            visible: text !== ""
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: header.description
        }
    }

    implicitWidth: 393
    implicitHeight: surface.implicitHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: root.edit.strings.title
    onFinishedChanged: UIHelpers.close(root)
    Keys.onPressed: event => event.accepted = root.edit.useKey(event.key, event.modifiers, event.isAutoRepeat)

    ModalSurface {
        id: surface

        anchors.fill: parent

        Column {
            spacing: 24

            Item {
                width: parent.width
                height: 32

                OrvoText {
                    anchors.verticalCenter: parent.verticalCenter
                    look: TextStyles.headerL
                    text: root.edit.strings.title
                }
                OrvoButton {
                    objectName: "dialogClose"
                    anchors.right: parent.right
                    size: ButtonSize.Small
                    variant: ButtonVariant.Ghost
                    icon: "close"
                    Accessible.name: "Close"
                    onClicked: root.leave()
                }
            }
            Column {
                width: parent.width
                spacing: root.edit.canAdjustTiming ? 16 : 12

                SectionHeader {
                    title: root.edit.strings.boundariesTitle
                    description: root.edit.canAdjustTiming ? root.edit.strings.boundariesDescription : ""

                    OrvoButton {
                        objectName: "previewCut"
                        visible: root.edit.canAdjustTiming
                        size: ButtonSize.Small
                        variant: ButtonVariant.Outlined
                        icon: root.edit.preview === WordPreview.Cut ? "pause" : "play"
                        label: root.edit.strings.preview
                        tooltip: root.edit.strings.previewCutTooltip
                        tooltipPosition: OrvoTooltipPosition.Top
                        shortcut: OrvoShortcuts.of("Space")
                        onClicked: root.edit.toggleCutPreview()
                    }
                }
                TimingPanel {
                    width: parent.width
                    visible: root.edit.canAdjustTiming
                    edit: root.edit
                }
                OrvoText {
                    objectName: "boundariesLocked"
                    width: parent.width
                    visible: !root.edit.canAdjustTiming
                    wrapMode: Text.Wrap
                    look: TextStyles.bodyRegularS
                    color: Theme.textSecondary
                    text: root.edit.strings.boundariesLocked
                }
            }
            Column {
                width: parent.width
                spacing: 16

                SectionHeader {
                    title: root.edit.strings.volumeTitle

                    OrvoButton {
                        objectName: "previewInContext"
                        size: ButtonSize.Small
                        variant: ButtonVariant.Outlined
                        icon: root.edit.preview === WordPreview.InContext ? "pause" : "play"
                        label: root.edit.strings.preview
                        tooltip: root.edit.strings.previewInContextTooltip
                        onClicked: root.edit.toggleContextPreview()
                    }
                }
                ControlSlider {
                    objectName: "volume"
                    width: parent.width
                    label: root.edit.strings.volumeTitle
                    value: root.edit.gainDb
                    min: -12
                    max: 12
                    step: 0.5
                    unit: "dB"
                    fractionDigits: 1
                    showNotch: true
                    notch: 0
                    level: (root.edit.gainDb - min) / (max - min)
                    onChanged: value => root.edit.gainDb = value
                }
            }
            Rectangle {
                x: -24
                width: parent.width + 48
                height: 1
                color: Theme.borderSubtle
            }
            Item {
                width: parent.width
                height: buttons.height

                Row {
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: 12

                    OrvoButton {
                        objectName: "previousWord"
                        size: ButtonSize.Small
                        variant: ButtonVariant.Outlined
                        icon: "arrow_left"
                        tooltip: root.edit.strings.previousWord
                        tooltipPosition: OrvoTooltipPosition.Top
                        shortcut: OrvoShortcuts.of("Ctrl+←")
                        usable: root.edit.canStepBack
                        onClicked: root.edit.stepBack()
                    }
                    OrvoButton {
                        objectName: "nextWord"
                        size: ButtonSize.Small
                        variant: ButtonVariant.Outlined
                        icon: "arrow_right"
                        tooltip: root.edit.strings.nextWord
                        tooltipPosition: OrvoTooltipPosition.Top
                        shortcut: OrvoShortcuts.of("Ctrl+→")
                        usable: root.edit.canStepForward
                        onClicked: root.edit.stepForward()
                    }
                }
                Row {
                    id: buttons

                    anchors.right: parent.right
                    spacing: 12

                    OrvoButton {
                        objectName: "cancel"
                        size: ButtonSize.Small
                        variant: ButtonVariant.Outlined
                        label: root.edit.strings.cancel
                        onClicked: root.leave()
                    }
                    OrvoButton {
                        objectName: "save"
                        size: ButtonSize.Small
                        usable: root.edit.hasChanges
                        label: root.edit.strings.save
                        onClicked: root.edit.save()
                    }
                }
            }
        }
    }
}
