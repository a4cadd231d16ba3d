pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.TourViews

/// Surrounds the screens of a signed-in account. Over them it shows the steps of the guided tours.
OnboardingArea {
    id: root

    Lazy {
        z: 1
        anchors.fill: parent
        active: root.hasStep

        OnboardingStep {
            area: root
        }
    }
}
