import Orvo.EditorFrame

/// Switches a section between its few and its many settings.
EffectsIconSwitch {
    first: ({
            value: EffectsControlsMode.Basic,
            icon: "repair_mode_basic",
            label: "Basic settings"
        })
    second: ({
            value: EffectsControlsMode.Advanced,
            icon: "repair_mode_advanced",
            label: "Advanced settings"
        })
}
