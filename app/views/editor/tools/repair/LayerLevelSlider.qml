import Orvo.Kit

/// How loud something lies beneath the words.
ControlSlider {
    min: -60
    max: 6
    step: 0.5
    unit: "dB"
    dbCurve: true
    showNotch: true
    notch: 0
}
