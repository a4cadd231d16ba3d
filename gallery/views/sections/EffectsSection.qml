import QtQuick
import Orvo.EditorFrame
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Effects controls"

    GalleryRow {
        caption: "Groups of sections"
        gap: 48

        EffectsToolGroup {
            width: 296

            EffectsSectionHeader {
                objectName: "described"
                width: parent.width
                icon: "wind"
                title: "Breath control"
                expandTitle: true
                description: "Quietens and shortens the breaths between phrases. Pick a strength, then keep, soften or remove any single breath in the transcript."

                EffectsModeSwitch {
                    id: mode

                    value: EffectsControlsMode.Basic
                    onChanged: chosen => mode.value = chosen
                }
            }
            EffectsCrossFade {
                width: parent.width
                showsSecond: mode.value === EffectsControlsMode.Advanced
                first: OrvoSegmentedControl {
                    id: strength

                    label: "Strength"
                    value: "light"
                    options: [
                        {
                            value: "off",
                            label: "Off"
                        },
                        {
                            value: "light",
                            label: "Light"
                        },
                        {
                            value: "strong",
                            label: "Strong"
                        }
                    ]
                    indicatorColor: EffectsGroupColors.selection
                    trackColor: EffectsGroupColors.track
                    onChanged: chosen => strength.value = chosen
                }
                second: ControlSlider {
                    id: amount

                    header: EffectsHelpLabel {
                        label: "Sensitivity"
                        help: "How many breaths to catch. Higher also catches quieter ones."
                    }
                    value: 40
                    max: 100
                    unit: "%"
                    onChanged: chosen => amount.value = chosen
                }
            }
            EffectsSectionHeader {
                width: parent.width
                icon: "volume_leveling"
                title: "Without a description"
            }
        }
        Column {
            spacing: 16
            width: 260

            EffectsHint {
                width: parent.width
                text: "There's no background music in this recording yet."
            }
            EditorApplyButton {
                width: parent.width
                icon: "plus"
                label: "Import Background Music"
            }
            EditorApplyButton {
                width: parent.width
                usable: false
                label: "Shorten All Pauses"
            }
            EffectsIconSwitch {
                enabled: false
                value: "percent"
                first: ({
                        value: "fixed",
                        icon: "pause_unit_seconds",
                        label: "Fixed length"
                    })
                second: ({
                        value: "percent",
                        icon: "pause_unit_percent",
                        label: "Percentage"
                    })
            }
        }
    }
}
