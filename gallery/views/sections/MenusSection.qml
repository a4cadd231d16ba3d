import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Menus and popovers"

    ActionPopover {
        id: actions

        groups: [
            [
                {
                    label: "Rename",
                    icon: "edit",
                    shortcut: OrvoShortcuts.of("Ctrl+R")
                },
                {
                    label: "Move to...",
                    icon: "arrow_right",
                    subItems: [[
                            {
                                label: "Interviews"
                            }
                        ]]
                },
                {
                    label: "Download",
                    icon: "cloud_download",
                    enabled: false,
                    disabledTooltip: "You are offline"
                }
            ],
            [
                {
                    label: "Delete",
                    icon: "trash",
                    isDestructive: true,
                    onTap: () => OrvoToast.notify("Deleted", OrvoToastType.Success)
                }
            ]
        ]
    }
    ActionPopover {
        id: colors

        groups: [
            [
                {
                    label: "Purple",
                    swatch: "#B571D6"
                },
                {
                    label: "Pink",
                    swatch: "#DD72BE",
                    isChecked: true
                },
                {
                    label: "Green",
                    swatch: "#59B982"
                }
            ]
        ]
    }
    GalleryRow {
        caption: "Actions"

        ActionPopoverContent {
            popover: actions
            entries: actions.entries
            width: Math.max(200, implicitWidth)
            height: implicitHeight
        }
        ActionPopoverContent {
            popover: colors
            entries: colors.entries
            width: Math.max(200, implicitWidth)
            height: implicitHeight
        }
        BurgerMenu {
            groups: actions.groups
        }
    }
    GalleryRow {
        caption: "Surfaces"

        PopoverBackground {
            width: implicitWidth
            height: implicitHeight

            OrvoText {
                text: "Popover"
            }
        }
        ModalSurface {
            width: implicitWidth
            height: implicitHeight

            OrvoText {
                text: "Dialog"
            }
        }
    }
}
