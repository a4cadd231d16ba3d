pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// What only few buttons have: the assistant's ring, a spinner, an icon that fades.
Item {
    id: root

    required property ButtonArea button
    readonly property bool spinning: root.button.loading && !root.button.plain

    Lazy {
        width: root.button.width
        height: root.button.height
        active: root.button.variant === ButtonVariant.AiGradientOutlined

        GradientRing {
            surface: Theme.bg1
            fill: root.button.look.background
        }
    }
    Lazy {
        x: root.button.leadingX + Math.round((root.button.leadingSize - width) / 2)
        y: Math.round((root.button.height - height) / 2)
        active: root.spinning

        ProgressSpinner {
            size: ProgressSpinnerSize.XSmall
            color: root.button.look.foreground
        }
    }
    Lazy {
        x: root.button.leadingX
        y: Math.round((root.button.height - height) / 2)
        width: root.button.iconPixels
        height: width
        active: root.button.animateIconChanges && !root.spinning && root.button.icon !== ""

        FadingIcon {
            name: root.button.icon
            color: root.button.look.foreground
        }
    }
}
