import QtQuick
import Orvo.ImportProgressViews
import Orvo.Kit

/// One step of an import in the list of all.
Item {
    id: root

    required property int number
    required property importStep step
    property bool canRetry: false
    property bool isUnsupported: false
    property bool dividerAbove: false
    readonly property bool isMarked: root.marks(root.step)

    function marks(step: importStep): bool {
        return step.state === PipelineStepState.Active || step.state === PipelineStepState.Error;
    }

    QtObject {
        id: values

        readonly property int state: root.step.state
        readonly property bool isPending: values.state === PipelineStepState.Pending
        readonly property bool isActive: values.state === PipelineStepState.Active
        readonly property bool isError: values.state === PipelineStepState.Error
        readonly property color dimmed: Theme.textTertiary
        readonly property color nameColor: values.isError ? Theme.error : values.isPending ? values.dimmed : Theme.textPrimary
        readonly property color noteColor: values.isPending ? values.dimmed : values.isActive ? Theme.textPrimary : Theme.textSecondary
        readonly property string hint: !values.isError ? root.step.hint : root.canRetry ? "Stopped — retry to continue" : "Stopped"
        readonly property string word: [root.isUnsupported ? "" : "Up next", "In progress", "Done", "Failed"][values.state]
    }

    implicitHeight: 61

    Rectangle {
        visible: root.dividerAbove
        x: 12
        width: parent.width - 24
        height: 1
        color: Theme.borderDefault
    }
    Rectangle {
        y: 1
        width: parent.width
        height: 60
        radius: 12
        color: root.isMarked ? Theme.bg2 : "transparent"

        Rectangle {
            id: badge

            x: 12
            anchors.verticalCenter: parent.verticalCenter
            width: 32
            height: 32
            radius: 16
            color: values.isError ? (Theme.dark ? "#542325" : "#F5C0C2") : Theme.bg1
            border.width: values.isPending ? 1 : 0
            border.color: Theme.borderDefault

            OrvoText {
                visible: values.isPending
                anchors.centerIn: parent
                look: TextStyles.bodyMediumS
                color: values.dimmed
                text: root.number
            }
            Lazy {
                anchors.centerIn: parent
                active: values.isActive

                ProgressSpinner {
                    size: ProgressSpinnerSize.XSmall
                    color: Theme.brandPrimary
                }
            }
            OrvoIcon {
                visible: !values.isPending && !values.isActive
                anchors.centerIn: parent
                size: OrvoIconSize.XSmall
                name: values.isError ? "close" : "check"
                color: values.isError ? Theme.error : Theme.brandPrimary
            }
        }
        Column {
            anchors.left: badge.right
            anchors.leftMargin: 14
            anchors.right: word.left
            anchors.rightMargin: 16
            anchors.verticalCenter: parent.verticalCenter
            spacing: 2

            OrvoText {
                width: parent.width
                elide: Text.ElideRight
                look: root.isMarked ? TextStyles.bodyMediumM : TextStyles.bodyRegularM
                color: values.nameColor
                text: root.step.name
            }
            OrvoText {
                width: parent.width
                elide: Text.ElideRight
                look: TextStyles.bodyRegularS
                color: values.noteColor
                text: values.hint
            }
        }
        OrvoText {
            id: word

            anchors.right: parent.right
            anchors.rightMargin: 12
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyRegularS
            color: values.isError ? Theme.error : values.noteColor
            text: values.word
        }
    }
}
