import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Sliders, knobs, steppers and meters"

    component Fader: ControlSlider {
        id: fader

        width: 260
        min: -60
        max: 6
        step: 0.5
        unit: "dB"
        dbCurve: true
        showNotch: true
        notch: 0
        onChanged: value => fader.value = value
    }

    GalleryRow {
        caption: "ControlSlider: at its notch, with a level, disabled"
        gap: 32

        Fader {
            objectName: "fader"
            value: 0
        }
        Fader {
            value: -12
            level: 0.86
        }
        Fader {
            value: -6
            enabled: false
        }
        ControlSlider {
            id: words

            width: 260
            min: 0
            max: 100
            step: 5
            unit: "%"
            value: 45
            focus: true
            header: OrvoText {
                text: "Sensitivity"
            }
            onChanged: value => words.value = value
        }
    }
    GalleryRow {
        caption: "LevelMeterBar: no signal, low, high"

        LevelMeterBar {
            width: 200
        }
        LevelMeterBar {
            width: 200
            level: 0.4
        }
        LevelMeterBar {
            width: 200
            level: 0.95
        }
    }
    GalleryRow {
        caption: "OrvoVolumeSlider"
        gap: 32

        Repeater {
            model: [0, 0.4, 1]

            OrvoVolumeSlider {
                id: lying

                required property real modelData

                value: modelData
                onChanged: value => lying.value = value
            }
        }
        OrvoVolumeSlider {
            value: 0.6
            enabled: false
        }
        OrvoVolumeSlider {
            id: standing

            axis: Qt.Vertical
            height: 96
            value: 0.7
            onChanged: value => standing.value = value
        }
    }
    GalleryRow {
        caption: "ZoomSliderControl"
        gap: 32

        ZoomSliderControl {
            id: zoom

            objectName: "zoom"
            percent: 40
            canZoomIn: zoom.percent < 100
            onChanged: percent => zoom.percent = percent
            onZoomIn: zoom.percent = Math.min(100, zoom.percent + 10)
            onZoomOut: zoom.percent = Math.max(0, zoom.percent - 10)
        }
        ZoomSliderControl {
            percent: 100
            canZoomIn: false
        }
        ZoomSliderControl {
            percent: 60
            enabled: false
        }
    }
    GalleryRow {
        caption: "ControlKnob"
        gap: 40

        Repeater {
            model: [0, 0.25, 0.5, 0.85, 1]

            ControlKnob {
                id: knob

                required property real modelData

                value: modelData
                onChanged: value => knob.value = value
            }
        }
    }
    GalleryRow {
        caption: "ControlStepper: filled, popover, subtle, at its end, disabled"

        Repeater {
            model: [ControlStepperVariant.Filled, ControlStepperVariant.Popover, ControlStepperVariant.Subtle]

            ControlStepper {
                required property int modelData

                variant: modelData
                valueText: "12 dB"
            }
        }
        ControlStepper {
            valueText: "100 %"
            minValueWidth: 44
            canIncrease: false
        }
        ControlStepper {
            valueText: "Off"
            enabled: false
        }
    }
}
