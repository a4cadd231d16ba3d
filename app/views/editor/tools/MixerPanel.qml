import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorPanels

/// A fader for each speaker.
SharedMixerPanel {
    id: root

    required property MixerTool mixer

    speakers: root.mixer.speakers
    levels: root.mixer.levels
    masterText: root.mixer.masterText
    isLoading: root.mixer.loading
    onGainPreviewed: (speakerId, gainDb) => root.mixer.previewGain(speakerId, gainDb)
    onGainCommitted: (speakerId, gainDb) => root.mixer.commitGain(speakerId, gainDb)
    Component.onCompleted: root.mixer.beginShowing()
    Component.onDestruction: root.mixer.endShowing()
}
