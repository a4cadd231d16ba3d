import QtQuick
import Orvo.Kit

/// One notice.
ToastSurface {
    id: root

    required property toastNotice notice

    backgroundColor: root.notice.backgroundColor.valid ? root.notice.backgroundColor : Theme.bg2
    borderColor: root.notice.borderColor.valid ? root.notice.borderColor : Theme.borderDefault

    Item {
        implicitWidth: 288
        implicitHeight: Math.max(24, Math.ceil(text.implicitHeight))

        QtObject {
            id: values

            readonly property int type: root.notice.type
            readonly property bool hasTitle: root.notice.title !== ""
            readonly property bool hasAction: root.notice.actionLabel !== ""
            // A notice of success is one line.
            readonly property bool flat: values.type === OrvoToastType.Success && !values.hasTitle
            readonly property bool pill: values.hasAction && values.hasTitle && values.type !== OrvoToastType.Info
            readonly property color iconColor: ["#30A763", "#B7353A", "#DF7B00", "#0A8DCD"][values.type]
            readonly property string icon: [Theme.dark ? "success_check" : "success_check_light", Theme.dark ? "error_close" : "error_close_light", "warning_circle", "info"][values.type]
            readonly property color actionColor: [Theme.constructiveText, Theme.error, Theme.warningText, Theme.infoText][values.type]
            readonly property bool ownColors: root.notice.leadingIcon === "" && values.type <= OrvoToastType.Error
        }

        OrvoIcon {
            id: icon

            readonly property int side: root.notice.leadingIcon === "" && values.type === OrvoToastType.Error ? 18 : 24

            y: values.hasAction && !values.flat ? 0 : (parent.height - height) / 2
            width: side
            height: side
            name: root.notice.leadingIcon !== "" ? root.notice.leadingIcon : values.icon
            color: values.ownColors ? "transparent" : root.notice.leadingIcon !== "" && root.notice.leadingIconColor.valid ? root.notice.leadingIconColor : values.iconColor
        }
        Column {
            id: text

            anchors.verticalCenter: parent.verticalCenter
            x: icon.width + (values.flat ? 8 : 12)
            width: parent.width - x - 36 - (flatLink.visible ? flatLink.width + 8 : 0)

            OrvoText {
                objectName: "toastText"
                width: parent.width
                wrapMode: Text.Wrap
                // What matters may stand at its end: what to do about a failure, or where a file lies.
                maximumLineCount: values.hasTitle ? 2 : 6
                elide: Text.ElideRight
                text: values.hasTitle ? root.notice.title : root.notice.message
            }
            OrvoText {
                visible: values.hasTitle
                width: parent.width
                topPadding: look.glyphShift + 4
                look: TextStyles.bodyRegularS
                color: values.type === OrvoToastType.Error ? Theme.textPrimary : Theme.textSoft
                wrapMode: Text.Wrap
                text: root.notice.message
            }
            Item {
                visible: values.hasAction && !values.flat
                width: parent.width
                height: 12 + (values.pill ? 32 : link.height)

                ToastLink {
                    id: link

                    y: 12
                    visible: !values.pill
                    text: root.notice.actionLabel
                    color: values.actionColor
                    onClicked: OrvoToast.pressAction(root.notice.item)
                }
                PressArea {
                    objectName: "toastPill"
                    y: 12
                    visible: values.pill
                    width: pillLabel.implicitWidth + 16
                    height: 32
                    Accessible.role: Accessible.Button
                    Accessible.name: root.notice.actionLabel
                    Accessible.onPressAction: click()
                    onClicked: OrvoToast.pressAction(root.notice.item)

                    Rectangle {
                        anchors.fill: parent
                        radius: 16
                        color: "transparent"
                        border.color: Theme.borderDefault
                    }
                    OrvoText {
                        id: pillLabel

                        anchors.centerIn: parent
                        look: TextStyles.bodySemiBoldS
                        color: Theme.brandPrimary
                        text: root.notice.actionLabel
                    }
                }
            }
        }
        ToastLink {
            id: flatLink

            anchors.right: parent.right
            anchors.rightMargin: 36
            anchors.verticalCenter: parent.verticalCenter
            visible: values.flat && values.hasAction
            text: root.notice.actionLabel
            color: values.actionColor
            onClicked: OrvoToast.pressAction(root.notice.item)
        }
        OrvoIconButton {
            objectName: "orvo-toast-close"
            anchors.right: parent.right
            y: values.hasAction && !values.flat ? 0 : (parent.height - height) / 2
            icon: "close"
            size: OrvoIconButtonSize.Inline
            iconSize: OrvoIconSize.Regular
            backgroundColor: root.backgroundColor
            Accessible.name: "Close"
            onClicked: OrvoToast.pressClose(root.notice.item)
        }
    }
}
