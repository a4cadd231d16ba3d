import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// A text of the assistant's service or of the recording. Links are reported, never opened here.
TextEdit {
    id: root

    required property string markdown
    property textStyle look: TextStyles.bodyRegularM
    property color linkColor: "#7380FF"
    /// So many characters show; -1 is all.
    property int shown: -1

    readOnly: true
    selectByMouse: false
    activeFocusOnPress: root.selectByMouse
    textFormat: TextEdit.RichText
    horizontalAlignment: TextEdit.AlignLeft  // In each script.
    wrapMode: TextEdit.Wrap
    font: root.look.font
    color: Theme.textPrimary
    selectionColor: Theme.brandSelection
    selectedTextColor: Theme.textPrimary

    Component.onCompleted: fill.document = root.textDocument  // A TextEdit empties itself when it is complete.

    MarkdownFill {
        id: fill

        markdown: root.markdown
        shown: root.shown
        linkColor: root.linkColor
        lineHeight: root.look.lineHeight
    }
    HoverHandler {
        enabled: root.enabled
        cursorShape: root.hoveredLink !== "" ? Qt.PointingHandCursor : root.selectByMouse ? Qt.IBeamCursor : Qt.ArrowCursor
    }
}
