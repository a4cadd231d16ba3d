pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// Asks for a vote, and for what lies behind it. Only "Send" gives an answer.
FocusScope {
    id: root

    required property string question
    property string placeholder
    /// What it is about: see FeedbackChipSets.
    property string context
    /// "positive", "negative" or none.
    property string vote

    QtObject {
        id: values

        readonly property int offered: tags.count
        readonly property string title: root.vote === "negative" ? "What didn't work for you?" : root.vote === "" ? "Tell us more" : values.offered > 0 ? "What did you like most?" : "What was helpful?"

        function send() {
            UIHelpers.close(root, {
                vote: root.vote,
                comment: comment.text.trim(),
                tags: Array.from({
                    length: tags.count
                }, (_, place) => tags.itemAt(place) as FeedbackTagChip).filter(chip => chip.selected).map(chip => chip.label)
            });
        }
    }

    implicitWidth: 360
    implicitHeight: surface.implicitHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: root.question

    component Polarity: PressArea {
        id: choice

        required property string polarity
        required property string icon
        required property string label
        readonly property bool selected: root.vote === choice.polarity
        readonly property color accent: !choice.selected ? Theme.borderDefault : choice.polarity === "positive" ? Theme.accent : Theme.error

        height: 100
        Accessible.role: Accessible.RadioButton
        Accessible.name: choice.label
        Accessible.checked: choice.selected
        Accessible.onPressAction: click()
        onClicked: root.vote = choice.polarity

        Rectangle {
            anchors.fill: parent
            radius: 12
            color: choice.hovered ? Theme.bg3 : Theme.bg2
            border.color: choice.accent
        }
        Column {
            anchors.centerIn: parent
            spacing: 8

            OrvoIcon {
                anchors.horizontalCenter: parent.horizontalCenter
                name: choice.icon
                color: choice.selected ? choice.accent : Theme.iconSecondary
            }
            OrvoText {
                look: TextStyles.bodyMediumM
                text: choice.label
            }
        }
    }

    ModalSurface {
        id: surface

        anchors.fill: parent

        Column {
            id: column

            spacing: 16

            Column {
                width: parent.width

                DialogTitle {
                    width: parent.width
                    title: root.question
                }
                OrvoText {
                    width: parent.width
                    wrapMode: Text.Wrap
                    color: Theme.textSecondary
                    text: "Your feedback helps us improve the product."
                }
            }
            Row {
                width: parent.width
                spacing: 12

                Polarity {
                    objectName: "good"
                    width: (column.width - 12) / 2
                    polarity: "positive"
                    icon: "thumbs_up"
                    label: "Good"
                }
                Polarity {
                    objectName: "notGood"
                    width: (column.width - 12) / 2
                    polarity: "negative"
                    icon: "thumbs_down"
                    label: "Not good"
                }
            }
            OrvoText {
                width: parent.width
                elide: Text.ElideRight
                look: TextStyles.bodyMediumM
                text: values.title
            }
            Flow {
                width: parent.width
                visible: values.offered > 0
                spacing: 8

                Repeater {
                    id: tags

                    model: FeedbackChipSets.tags(root.context, root.vote)

                    FeedbackTagChip {
                        id: tag

                        required property string modelData

                        objectName: modelData
                        label: modelData
                        onClicked: tag.selected = !tag.selected
                    }
                }
            }
            Rectangle {
                width: parent.width
                height: 120
                radius: 8
                color: Theme.bg2
                border.color: comment.activeFocus ? Theme.brandPrimary : Theme.borderDefault

                FieldArea {
                    anchors.fill: parent
                    input: comment
                }
                LinesField {
                    id: view

                    x: 12
                    y: 8
                    width: parent.width - 24
                    height: parent.height - 16
                    field: comment
                    placeholder: root.placeholder !== "" ? root.placeholder : "Share your thoughts (optional)"

                    LinesInput {
                        id: comment

                        objectName: "comment"
                        width: view.width
                        height: Math.max(view.height, implicitHeight)
                        focus: true
                        Accessible.name: values.title
                    }
                }
            }
            Row {
                anchors.right: parent.right
                spacing: 12

                OrvoButton {
                    objectName: "cancelFeedback"
                    variant: ButtonVariant.Secondary
                    label: "Cancel"
                    onClicked: UIHelpers.close(root)
                }
                OrvoButton {
                    objectName: "sendFeedback"
                    label: "Send"
                    usable: root.vote !== ""
                    onClicked: values.send()
                }
            }
        }
    }
}
