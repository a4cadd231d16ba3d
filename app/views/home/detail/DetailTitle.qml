import QtQuick
import Orvo.Kit

/// The title of a page in the right pane.
OrvoText {
    objectName: "title"
    x: 12
    width: parent ? parent.width - 24 : 0
    wrapMode: Text.Wrap
    maximumLineCount: 3
    elide: Text.ElideRight
    look: TextStyles.headerXL
    Accessible.role: Accessible.Heading
    Accessible.name: text
}
