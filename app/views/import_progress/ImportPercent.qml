import QtQuick
import Orvo.Kit

/// A large percentage with up to two lines below it.
Column {
    id: root

    /// From 0 to 1.
    required property real progress
    property string detail
    property string secondaryDetail

    spacing: 2

    component Detail: OrvoText {
        width: parent ? parent.width : 0
        visible: text !== ""
        horizontalAlignment: Text.AlignRight
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
    }

    width: Math.max(112, TextStyles.widest(TextStyles.bodyRegularS, [root.detail, root.secondaryDetail]))

    Text {
        objectName: "percent"
        width: parent.width
        horizontalAlignment: Text.AlignRight
        font.family: TextStyles.headerXL.font.family
        font.weight: TextStyles.headerXL.font.weight
        font.pixelSize: 32
        font.letterSpacing: -0.64
        lineHeightMode: Text.FixedHeight
        lineHeight: 36
        color: Theme.textPrimary
        Accessible.role: Accessible.StaticText
        Accessible.name: text
        text: Math.round(100 * Math.max(0, Math.min(1, root.progress))) + "%"
    }
    Detail {
        text: root.detail
    }
    Detail {
        text: root.secondaryDetail
    }
}
