import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    title: "Toolbars"

    GalleryRow {
        caption: "Pill"

        PopoverToolbar {
            objectName: "numbered"
            enableIndexKeys: true
            items: [
                PopoverToolbarItem {
                    key: "delete"
                    icon: "trash"
                    label: "Delete"
                    keyBinding: OrvoShortcuts.of("Backspace")
                },
                PopoverToolbarItem {
                    icon: "volume_full"
                    label: "Volume"
                    value: "−3 dB"
                },
                PopoverToolbarItem {
                    icon: "cut"
                    label: "Cut"
                    enabled: false
                    keyBinding: OrvoShortcuts.of("Ctrl+X")
                }
            ]
            trailing: OrvoIconButton {
                icon: "dots_menu"
                tooltip: "More options"
            }
        }
    }
    GalleryRow {
        caption: "Pill with dividers"

        PopoverToolbar {
            showDividers: true
            items: [
                PopoverToolbarItem {
                    icon: "undo"
                    label: "Discard"
                },
                PopoverToolbarItem {
                    icon: "check"
                    label: "Apply All"
                    constructive: true
                    variant: ButtonVariant.Primary
                    compact: true
                }
            ]
            leading: IndexNavigator {
                currentIndex: 0
                total: 3
            }
        }
    }
    GalleryRow {
        caption: "With a panel"
        topPadding: 50

        PopoverToolbar {
            items: [
                PopoverToolbarItem {
                    icon: "play"
                    label: "Play"
                },
                PopoverToolbarItem {
                    id: length

                    icon: "clock"
                    label: "Length"
                    value: "120 ms"
                    attachmentShown: true
                    attachment: CounterPopover {
                        value: "120 ms"
                    }
                    onTriggered: length.attachmentShown = !length.attachmentShown
                }
            ]
        }
    }
    GalleryRow {
        caption: "Card"

        PopoverToolbar {
            layout: PopoverToolbarLayout.Vertical
            items: [
                PopoverToolbarItem {
                    icon: "speaker_action_pencil"
                    label: "Change speaker"
                },
                PopoverToolbarItem {
                    key: "adjust"
                    icon: "filter_settings_sort"
                    label: "Adjust"
                },
                PopoverToolbarItem {
                    icon: "link"
                    label: "Unlink voice"
                    enabled: false
                }
            ]
        }
        PopoverToolbar {
            layout: PopoverToolbarLayout.Vertical
            minWidthLabels: ["Change speaker", "Adjust"]
            items: [
                PopoverToolbarItem {
                    icon: "user_add"
                    label: "Add speaker"
                }
            ]
        }
    }
}
