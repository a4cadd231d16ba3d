pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppEditorPage
import Orvo.AppOpenRecording
import Orvo.EditorShell
import Orvo.Kit
import Orvo.Selectable

/// The bar for edits that are proposed, while there are some.
Lazy {
    id: root

    required property PagePendingEdits edits
    /// It may still change what it proposes while it works.
    required property EditorAssistant assistant
    property TranscriptSurface surface

    active: root.edits.total > 0

    PendingEditsBar {
        // It keeps its room: the last lines of the text don't move under the hand.
        wanted: !root.assistant?.working
        surface: root.surface
        total: root.edits.total
        currentIndex: root.edits.currentIndex
        awaited: root.edits.awaited
        onPrevious: root.edits.step(-1)
        onNext: root.edits.step(1)
        onDiscardAll: root.edits.discardAll()
        onApplyAll: root.edits.acceptAll()
    }
}
