import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.Kit

/// The rule finds no pause. A shorter threshold may.
Rectangle {
    id: root

    required property PauseRuleTool rule

    objectName: "effects.pause_rule_empty"
    implicitHeight: texts.height + 24
    radius: 12
    color: EffectsGroupColors.track

    Rectangle {
        id: mark

        x: 12
        anchors.verticalCenter: parent.verticalCenter
        width: 24
        height: 24
        radius: 12
        color: Theme.accent

        OrvoIcon {
            anchors.centerIn: parent
            name: "check"
            size: OrvoIconSize.XSmall
            color: Theme.onAccent
        }
    }
    Column {
        id: texts

        anchors.left: mark.right
        anchors.leftMargin: 10
        anchors.right: tryOther.visible ? tryOther.left : parent.right
        anchors.rightMargin: 8
        anchors.verticalCenter: parent.verticalCenter
        spacing: 2

        OrvoText {
            objectName: "pausesNone"
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyMediumS
            text: root.rule.foundNoneText
        }
        OrvoText {
            objectName: "pausesNoneReason"
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.rule.foundNoneReason
        }
    }
    OrvoButton {
        id: tryOther

        objectName: "effects.pause_rule_try"
        anchors.right: parent.right
        anchors.rightMargin: 4
        anchors.verticalCenter: parent.verticalCenter
        visible: root.rule.suggestionText !== ""
        size: ButtonSize.Small
        variant: ButtonVariant.Ghost
        compact: true
        usable: root.rule.enabled
        label: root.rule.suggestionText
        onClicked: root.rule.trySuggestion()
    }
}
