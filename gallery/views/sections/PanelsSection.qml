import QtQuick
import Orvo.EditorPanels
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "The editor's panels"

    GalleryPanels {
        id: sample
    }
    GalleryRow {
        caption: "Spatial panel and mixer"
        gap: 48

        SharedSpatialPanel {
            objectName: "spatial"
            width: 360
            speakers: sample.radar
            levels: sample.levels
            onAngleChanged: (speaker, degrees) => sample.setAngle(speaker, degrees)
        }
        SharedMixerPanel {
            width: 360
            speakers: sample.mixer
            levels: sample.levels
            onGainPreviewed: (speaker, gainDb) => sample.setGain(speaker, gainDb)
        }
    }
    GalleryRow {
        caption: "While they load, and without speakers"
        gap: 48

        SharedMixerPanel {
            width: 200
            speakers: sample.mixer
            isLoading: true
        }
        SharedMixerPanel {
            width: 200
            speakers: sample.nobody
        }
    }
    GalleryRow {
        caption: "Effect macros"

        SharedVelmorPanel {
            id: macros

            width: 360
            subliftKnob {
                title: "Sublift"
                description: "Lifts what lies below the voice, so that it sounds nearer."
                value: 0.3
            }
            exciterKnob {
                title: "Exciter"
                value: 0.75
            }
            dravelorKnob {
                title: "Master Dravelor"
                description: "Evens out loud and soft."
            }
            onSubliftTurned: value => macros.subliftKnob.value = value
            onExciterTurned: value => macros.exciterKnob.value = value
            onDravelorTurned: value => macros.dravelorKnob.value = value
        }
    }
    GalleryRow {
        caption: "Compositions: cards, and the list of the top bar"
        gap: 24

        Column {
            spacing: 8

            CompositionCard {
                width: 360
                title: "Original"
                isOriginal: true
                showPlayButton: true
                durationSeconds: 3725
                backgroundColor: Theme.bg1
            }
            CompositionCard {
                objectName: "composition"
                width: 360
                title: "Short version"
                editedAt: sample.lastWeek
                isSelected: true
                showPlayButton: true
                isPlaying: true
                durationSeconds: 1290
                playbackSeconds: 61.9
                backgroundColor: Theme.bg1
            }
        }
        PickerPopoverContent {
            contentWidth: 300
            width: 300
            height: implicitHeight

            CompositionDropdownContent {
                compositions: sample.compositions
                currentId: "2"
            }
        }
    }
}
