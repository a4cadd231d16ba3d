import QtQuick
import Orvo.Kit

/// Which of several results is shown, and the way to the others.
Row {
    id: root

    /// Counts from 0.
    required property int currentIndex
    required property int total
    property string emptyLabel: "No Results"
    property string separator: " of "
    readonly property string text: root.total < 1 ? root.emptyLabel : (root.currentIndex + 1) + root.separator + root.total

    signal previous
    signal next

    OrvoButton {
        objectName: "previousResult"
        anchors.verticalCenter: parent.verticalCenter
        visible: root.total > 1
        size: ButtonSize.Small
        variant: ButtonVariant.Ghost
        compact: true
        icon: "chevron_up"
        Accessible.name: "Previous result"
        onClicked: root.previous()
    }
    OrvoButton {
        objectName: "nextResult"
        anchors.verticalCenter: parent.verticalCenter
        visible: root.total > 1
        size: ButtonSize.Small
        variant: ButtonVariant.Ghost
        compact: true
        icon: "chevron_down"
        Accessible.name: "Next result"
        onClicked: root.next()
    }
    OrvoText {
        anchors.verticalCenter: parent.verticalCenter
        leftPadding: root.total > 1 ? 4 : 0
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: root.text
    }
}
