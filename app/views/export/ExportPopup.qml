pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppExport
import Orvo.Kit

/// The dialog through which finished work leaves the program.
FocusScope {
    id: root

    required property ExportDialog dialog

    QtObject {
        id: values

        readonly property int most: 688 + (root.dialog.clip ? 40 : 0)
        readonly property int wanted: root.dialog.type === ExportType.Timeline ? values.most : values.most - 112
        readonly property string icon: ["audio_wave", "document", "equalizer_square"][root.dialog.type]
    }

    implicitWidth: 520
    // Always as high as the highest kind, so that the choice of the kind stays where it is.
    implicitHeight: Math.min(values.most, root.Window.height - 48)
    containmentMask: surface
    Accessible.role: Accessible.Dialog
    Accessible.name: heading.title
    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
        if (event.accepted && !event.isAutoRepeat)
            root.dialog.submitFromEnter();
    }

    ModalSurface {
        id: surface

        width: parent.width
        height: Math.min(values.wanted, parent.height)

        Item {
            Column {
                id: top

                width: parent.width
                spacing: 16

                DialogTitle {
                    id: heading

                    width: parent.width
                    title: root.dialog.clip ? "Export selection" : "Export"
                }
                Row {
                    visible: root.dialog.clip
                    spacing: 8

                    OrvoIcon {
                        name: "audio_wave"
                        color: Theme.textSecondary
                    }
                    OrvoText {
                        objectName: "clipNote"
                        anchors.verticalCenter: parent.verticalCenter
                        color: Theme.textSecondary
                        text: "Exporting selected clip (" + root.dialog.length + ")"
                    }
                }
                OrvoSegmentedControl {
                    objectName: "exportType"
                    label: "What to export"
                    width: parent.width
                    value: root.dialog.type
                    options: [
                        {
                            value: ExportType.Audio,
                            label: "Audio"
                        },
                        {
                            value: ExportType.Transcript,
                            label: "Transcript",
                            enabled: !root.dialog.clip
                        },
                        {
                            value: ExportType.Timeline,
                            label: "Timeline",
                            enabled: !root.dialog.clip
                        }
                    ]
                    onChanged: value => root.dialog.type = value
                }
                ExportFileCard {
                    width: parent.width
                    dialog: root.dialog
                    icon: values.icon
                }
            }
            Flickable {
                id: settings

                y: top.height + 20
                width: parent.width + 16  // The scrollbar stands beside the settings.
                height: Math.max(0, line.y - y)
                contentHeight: view.height + 16
                boundsBehavior: Flickable.StopAtBounds
                clip: true

                Column {
                    id: view

                    width: settings.width - 16

                    AudioSettings {
                        width: parent.width
                        visible: root.dialog.type === ExportType.Audio
                        choices: root.dialog.audio
                    }
                    // Made when chosen: all at once they would hold the window for more than a frame.
                    Lazy {
                        width: parent.width
                        active: root.dialog.type === ExportType.Transcript

                        TranscriptSettings {
                            dialog: root.dialog
                        }
                    }
                    Lazy {
                        width: parent.width
                        active: root.dialog.type === ExportType.Timeline

                        TimelineSettings {
                            video: root.dialog.video
                        }
                    }
                }
                OrvoScrollbar {
                    view: settings
                }
            }
            Rectangle {
                id: line

                x: -24
                y: bar.y - 21
                width: parent.width + 48
                height: 1
                color: Theme.borderSubtle
            }
            Item {
                id: bar

                anchors.bottom: parent.bottom
                width: parent.width
                height: 40

                OrvoText {
                    objectName: "proposalsNote"
                    anchors.verticalCenter: parent.verticalCenter
                    width: buttons.x - 16
                    visible: buttons.visible && root.dialog.hasProposals
                    look: TextStyles.bodyRegularS
                    color: Theme.textSecondary
                    wrapMode: Text.Wrap
                    text: "Edits that wait for your review are exported as if applied."
                }
                Row {
                    id: buttons

                    anchors.right: parent.right
                    anchors.verticalCenter: parent.verticalCenter
                    visible: !running.visible
                    spacing: 12

                    OrvoButton {
                        objectName: "cancelExport"
                        variant: ButtonVariant.Outlined
                        label: "Cancel"
                        onClicked: UIHelpers.close(root)
                    }
                    OrvoButton {
                        objectName: "startExport"
                        label: "Export"
                        usable: !root.dialog.submitting
                        onClicked: root.dialog.submit()
                    }
                }
                MiniProgressBar {
                    id: running

                    objectName: "exportProgress"
                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width
                    visible: label !== ""
                    label: root.dialog.progressLabel
                    value: root.dialog.progress
                }
            }
        }
    }
}
