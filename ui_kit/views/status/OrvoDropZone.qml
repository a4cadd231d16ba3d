import QtQuick
import Orvo.Kit

/// A frame into which files are dropped. It shows; the caller's DropArea says when something hovers over it.
Rectangle {
    id: root

    property bool highlighted: false
    required property string icon
    property real iconStrokeScale: 1
    property string title
    property string subtitle
    /// A view below the texts, through which files are chosen. Without one the whole zone can be clicked.
    property Item action: null
    property bool canTap: false
    property string label
    property int minHeight: 0
    property int horizontalPadding: 24
    property int verticalPadding: 40

    signal clicked

    QtObject {
        id: values

        /// The zone speaks for its action.
        function silence(view: Item) {
            view.Accessible.ignored = true;
            Array.from(view.children).forEach(values.silence);
        }
    }

    implicitWidth: 480
    implicitHeight: Math.max(root.minHeight, column.height + 2 * root.verticalPadding)
    radius: 16
    color: Theme.bg1
    Accessible.role: root.canTap ? Accessible.Button : Accessible.Grouping
    Accessible.name: root.label
    Accessible.onPressAction: if (root.canTap)
        root.clicked()
    Component.onCompleted: root.actionChanged()
    onActionChanged: if (root.action)
        values.silence(root.action)

    TapHandler {
        enabled: root.canTap && root.action === null
        gesturePolicy: TapHandler.ReleaseWithinBounds
        onTapped: root.clicked()
    }
    OrvoDashedBorder {
        anchors.fill: parent
        radius: 16
        color: root.highlighted ? Theme.brandPrimary : Theme.borderDefault

        Behavior on color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 140
                easing.type: Easing.OutQuad
            }
        }
    }
    Column {
        id: column

        anchors.centerIn: parent
        width: parent.width - 2 * root.horizontalPadding

        OrvoDropIllustration {
            anchors.horizontalCenter: parent.horizontalCenter
            icon: root.icon
            iconStrokeScale: root.iconStrokeScale
        }
        OrvoText {
            visible: root.title !== ""
            width: parent.width
            topPadding: look.glyphShift + 24
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.headerM
            text: root.title
        }
        OrvoText {
            visible: root.subtitle !== ""
            width: parent.width
            topPadding: look.glyphShift + (root.title === "" ? 24 : 8)
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.subtitle
        }
        Item {
            visible: root.action !== null
            width: 1
            height: 24
        }
        ViewSlot {
            anchors.horizontalCenter: parent.horizontalCenter
            view: root.action
        }
    }
}
