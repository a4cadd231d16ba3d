pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    readonly property list<int> variants: [ButtonVariant.Primary, ButtonVariant.Secondary, ButtonVariant.Outlined, ButtonVariant.Ghost, ButtonVariant.AiGradientOutlined]

    title: "Buttons"

    component Family: GalleryRow {
        id: family

        property bool destructive: false
        property bool constructive: false
        property bool ai: false
        property bool aiSecondaryStyle: false

        Repeater {
            model: root.variants

            OrvoButton {
                required property int modelData

                objectName: family.caption + modelData
                variant: modelData
                destructive: family.destructive
                constructive: family.constructive
                ai: family.ai
                aiSecondaryStyle: family.aiSecondaryStyle
                label: "Export"
                tooltip: "Save the recording"
                shortcut: OrvoShortcuts.of("Ctrl+Shift+E")
            }
        }
    }

    GalleryRow {
        caption: "Sizes"

        OrvoButton {
            size: ButtonSize.Small
            label: "Small"
        }
        OrvoButton {
            label: "Medium"
        }
        OrvoButton {
            size: ButtonSize.Large
            label: "Large"
        }
        OrvoButton {
            size: ButtonSize.Small
            icon: "share"
            label: "Small"
        }
        OrvoButton {
            icon: "share"
            label: "Medium"
        }
        OrvoButton {
            size: ButtonSize.Large
            icon: "share"
            label: "Large"
        }
        OrvoButton {
            compact: true
            icon: "share"
            label: "Compact"
        }
    }
    Family {
        caption: "Neutral"
    }
    Family {
        caption: "Destructive"
        destructive: true
    }
    Family {
        caption: "Constructive"
        constructive: true
    }
    Family {
        caption: "Assistant"
        ai: true
    }
    Family {
        caption: "Assistant, lighter"
        ai: true
        aiSecondaryStyle: true
    }
    GalleryRow {
        caption: "Icon only"

        Repeater {
            model: root.variants

            OrvoButton {
                required property int modelData

                variant: modelData
                icon: "trash"
                tooltip: "Delete"
            }
        }
        OrvoButton {
            size: ButtonSize.Small
            icon: "plus"
            tooltip: "Add"
        }
        OrvoButton {
            size: ButtonSize.Small
            keepFullHeight: true
            icon: "plus"
            tooltip: "Add"
        }
        OrvoButton {
            size: ButtonSize.Large
            icon: "plus"
            tooltip: "Add"
        }
    }
    GalleryRow {
        caption: "Ghosts with an icon"

        OrvoButton {
            variant: ButtonVariant.Ghost
            icon: "undo"
            label: "Bare row"
        }
        OrvoButton {
            variant: ButtonVariant.Ghost
            ghostChip: true
            icon: "undo"
            label: "Chip"
        }
        OrvoButton {
            variant: ButtonVariant.Ghost
            icon: "undo"
            label: "With a value"
            trailing: OrvoText {
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: "−3 dB"
            }
        }
    }
    GalleryRow {
        caption: "Disabled, loading"

        OrvoButton {
            usable: false
            label: "Disabled"
        }
        OrvoButton {
            usable: false
            variant: ButtonVariant.Secondary
            label: "Disabled"
        }
        OrvoButton {
            loading: true
            label: "Loading"
        }
        OrvoButton {
            loading: true
            variant: ButtonVariant.Secondary
            icon: "share"
            tooltip: "Share"
        }
        OrvoButton {
            loading: true
            size: ButtonSize.Large
            variant: ButtonVariant.Outlined
            icon: "share"
            label: "Loading"
        }
    }
    GalleryRow {
        caption: "Full width"

        OrvoButton {
            width: 240
            fullWidth: true
            label: "Continue"
        }
        OrvoButton {
            width: 240
            fullWidth: true
            variant: ButtonVariant.Secondary
            icon: "microphone"
            label: "Record"
        }
        OrvoButton {
            width: 160
            fullWidth: true
            variant: ButtonVariant.Outlined
            label: "A label that is longer than its button"
        }
    }
    GalleryRow {
        caption: "Icon buttons"

        Repeater {
            model: [OrvoIconButtonSize.Compact, OrvoIconButtonSize.Inline, OrvoIconButtonSize.Small, OrvoIconButtonSize.Medium]

            OrvoIconButton {
                required property int modelData

                size: modelData
                icon: "dots_menu"
                tooltip: "More"
            }
        }
        OrvoIconButton {
            size: OrvoIconButtonSize.Medium
            active: true
            icon: "search"
            tooltip: "Search"
        }
        OrvoIconButton {
            size: OrvoIconButtonSize.Medium
            bordered: true
            icon: "search"
            tooltip: "Search"
        }
        OrvoIconButton {
            size: OrvoIconButtonSize.Medium
            backgroundColor: Theme.bg2
            icon: "play_bold"
            tooltip: "Play"
            iconColor: Theme.iconPrimary
        }
        OrvoIconButton {
            size: OrvoIconButtonSize.Medium
            loading: true
            icon: "search"
            tooltip: "Search"
        }
        OrvoIconButton {
            size: OrvoIconButtonSize.Medium
            usable: false
            icon: "search"
            tooltip: "Search"
        }
        OrvoIconButton {
            draggable: true
            icon: "drag_gripper"
            tooltip: "Drag to move"
        }
    }
    GalleryRow {
        caption: "Title bar"

        TitlebarIconButton {
            icon: "undo"
            tooltip: "Undo"
            shortcut: OrvoShortcuts.of("Ctrl+Z")
        }
        TitlebarIconButton {
            icon: "redo"
            tooltip: "Redo"
            usable: false
        }
        TitlebarIconButton {
            icon: "search"
            tooltip: "Search"
            active: true
            size: TitlebarIconButtonSize.Compact
        }
    }
    GalleryRow {
        caption: "Key caps"

        OrvoShortcutKeys {
            shortcut: OrvoShortcuts.of("Ctrl+Alt+Shift+Z")
        }
        OrvoShortcutKeys {
            shortcut: OrvoShortcuts.of("Space")
        }
    }
}
