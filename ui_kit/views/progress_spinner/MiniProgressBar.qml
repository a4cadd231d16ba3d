import QtQuick
import Orvo.Kit

/// What is running and how far it got.
Item {
    id: root

    required property string label
    /// From 0 to 1; not a number while nobody knows.
    property real value: NaN
    /// Milliseconds from one value to the next.
    property int animationDuration: 800
    /// A button at the label's right.
    property Item action
    /// Below the bar, at the left: replaces the percentage.
    property string leadingDetail
    /// Below the bar, at the right.
    property string trailingDetail

    QtObject {
        id: values

        readonly property bool detailed: root.action !== null || root.leadingDetail !== "" || root.trailingDetail !== ""
        readonly property bool known: !isNaN(root.value)
        readonly property string percentage: values.known ? Math.round(Math.max(0, Math.min(1, values.shown)) * 100) + "%" : ""
        readonly property string leftText: root.leadingDetail !== "" ? root.leadingDetail : values.percentage
        property real shown: 0
        property bool complete: false
    }

    implicitWidth: 240
    implicitHeight: details.visible ? details.y + details.height : rail.y + rail.height
    Component.onCompleted: {
        values.shown = values.known ? root.value : 0;
        values.complete = true;
    }
    onValueChanged: {
        // Not `values.known`: it may hear of the new value later than this does.
        if (!values.complete || isNaN(root.value))
            return;
        change.from = values.shown;
        change.to = root.value;
        change.restart();
    }

    NumberAnimation {
        id: change

        target: values
        property: "shown"
        duration: Motion.reduced ? 0 : root.animationDuration
        easing.type: Easing.InOutQuad
    }
    OrvoText {
        id: text

        anchors.verticalCenter: line.verticalCenter
        width: parent.width - (values.detailed ? (root.action ? action.width + 8 : 0) : values.known ? percentage.width + 12 : 0)
        elide: Text.ElideRight
        look: values.detailed ? TextStyles.bodyRegularS : TextStyles.bodyRegularM
        text: root.label
    }
    Item {
        id: line

        width: parent.width
        height: Math.max(text.implicitHeight, action.height)

        OrvoText {
            id: percentage

            objectName: "percentage"
            Accessible.ignored: true  // The bar says it.
            anchors.right: parent.right
            visible: !values.detailed
            text: values.percentage
        }
        ViewSlot {
            id: action

            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            view: root.action
        }
    }
    ProgressRail {
        id: rail

        y: line.height + (values.detailed ? 8 : 12)
        width: parent.width
        value: values.known ? values.shown : NaN
        Accessible.name: root.label
    }
    Item {
        id: details

        visible: values.detailed && (values.leftText !== "" || root.trailingDetail !== "")
        y: rail.y + rail.height + 8
        width: parent.width
        height: left.implicitHeight

        OrvoText {
            id: left

            Accessible.ignored: left.text === "" || left.text === values.percentage
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: values.leftText
        }
        OrvoText {
            x: left.width > 0 ? left.width + 12 : 0
            width: parent.width - x
            horizontalAlignment: Text.AlignRight
            elide: Text.ElideRight
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.trailingDetail
        }
    }
}
