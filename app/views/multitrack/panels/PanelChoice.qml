import Orvo.EditorFrame
import Orvo.Kit

/// A choice that lies on a group of the panel.
OrvoSegmentedControl {
    indicatorColor: EffectsGroupColors.selection
    trackColor: EffectsGroupColors.track
}
