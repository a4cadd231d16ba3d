import QtQuick
import Orvo.EditorPlayer
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    property real level: 70

    title: "Transport, volume and gain"

    component Popup: PopoverBackground {
        padding: 1
    }

    GalleryRow {
        caption: "PlaybackTransport: stopped, playing, unavailable"

        PlaybackTransport {
            width: 760
            position: 65
            duration: 3725
            leading: [
                TransportVolumeButton {
                    objectName: "volume"
                    anchors.verticalCenter: parent?.verticalCenter
                    level: root.level
                    onPreviewed: percent => root.level = percent
                },
                TransportValuePill {
                    label: "1.5x"
                    tooltip: "Playback speed"
                }
            ]
            trailing: ZoomSliderControl {
                percent: 40
            }
        }
        PlaybackTransport {
            width: 760
            isPlaying: true
            position: 0
            duration: 59.9
        }
        PlaybackTransport {
            width: 760
            canPlay: false
            position: 0
            duration: 0
        }
    }
    GalleryRow {
        caption: "TransportVolumeSlider"
        gap: 32

        TransportVolumeSlider {
            width: 330
            level: root.level
            onPreviewed: percent => root.level = percent
        }
        TransportVolumeSlider {
            width: 330
            level: 30
            enabled: false
        }
    }
    GalleryRow {
        caption: "Gain popups"
        gap: 32

        SpeakerGainPopup {
            speakerName: "Mary Ann Smith"
            speakerColor: "#59B982"
            gainDb: -6
        }
        SpeakerGainPopup {
            speakerName: "Speaker 2"
            speakerColor: "#B571D6"
            isUnassigned: true
        }
        Popup {
            ChannelGainPopup {
                label: "Background music"
                icon: "music_note"
                gainDb: -18
            }
        }
    }
}
