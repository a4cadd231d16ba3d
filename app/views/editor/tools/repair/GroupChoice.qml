import Orvo.EditorFrame
import Orvo.Kit

/// A choice that lies on a group of effects.
OrvoSegmentedControl {
    indicatorColor: EffectsGroupColors.selection
    trackColor: EffectsGroupColors.track
}
