pragma ComponentBehavior: Bound

import Orvo.AppOpenRecording
import Orvo.EditorFrame
import Orvo.EditorTools

/// A tool for the sound. Its tile tells when the assistant changed something that nobody saw.
EditorTab {
    id: root

    required property EditorAssistant assistant

    badge: UnseenChangeDot {
        assistant: root.assistant
        panelId: root.tabId
    }
}
