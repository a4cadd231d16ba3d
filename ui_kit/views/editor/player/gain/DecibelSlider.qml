import Orvo.Kit

/// How loud something is, on the scale that all of the editor's levels share.
ControlSlider {
    min: -60
    max: 6
    step: 0.5
    unit: "dB"
    dbCurve: true
    showNotch: true
    notch: 0
}
