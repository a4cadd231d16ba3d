pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// The settings page "Appearance": light or dark, and the brand's colour. A choice shows at once everywhere.
SettingsPage {
    id: root

    required property ThemeCubit theme

    name: "Appearance"

    OrvoText {
        width: parent.width
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: "Choose how the app looks. You can switch between Light, Dark, or follow your device’s system settings automatically."
    }
    // A row, while there is room for three.
    Flow {
        id: modes

        readonly property real cardSize: Math.max(140, Math.min(220, Math.floor((root.contentMaxWidth - 24 - 2 * modes.spacing) / 3)))

        width: parent.width
        spacing: 16
        Accessible.role: Accessible.Grouping
        Accessible.name: "Theme"

        Repeater {
            model: [
                {
                    label: "Auto",
                    mode: AppearanceMode.Auto
                },
                {
                    label: "Light",
                    mode: AppearanceMode.Light
                },
                {
                    label: "Dark",
                    mode: AppearanceMode.Dark
                }
            ]

            ThemePreviewCard {
                required property var modelData

                objectName: "mode " + modelData.label
                width: modes.cardSize
                label: modelData.label
                mode: modelData.mode
                isSelected: root.theme.mode === modelData.mode
                onClicked: root.theme.setMode(modelData.mode)
            }
        }
    }
    OrvoText {
        text: "Theme colour"
    }
    Flow {
        width: parent.width
        spacing: 12
        Accessible.role: Accessible.Grouping
        Accessible.name: "Theme colour"

        Repeater {
            model: [ThemeColour.Blue, ThemeColour.Purple, ThemeColour.Pink, ThemeColour.Red, ThemeColour.Orange, ThemeColour.Yellow, ThemeColour.Green, ThemeColour.Cyan, ThemeColour.Grey]

            PressArea {
                id: swatch

                required property int modelData
                readonly property bool isSelected: root.theme.colour === swatch.modelData

                objectName: "colour " + Accessible.name
                implicitWidth: 36
                implicitHeight: 36
                Accessible.role: Accessible.RadioButton
                Accessible.name: root.theme.nameOf(swatch.modelData)
                Accessible.checkable: true
                Accessible.checked: swatch.isSelected
                Accessible.onPressAction: swatch.click()
                onClicked: root.theme.setColour(swatch.modelData)

                Rectangle {
                    anchors.fill: parent
                    radius: width / 2
                    color: "transparent"
                    border.width: 2
                    border.color: swatch.isSelected ? Theme.brandPrimary : "transparent"
                }
                Rectangle {
                    anchors.fill: parent
                    anchors.margins: 5
                    radius: width / 2
                    color: root.theme.swatchOf(swatch.modelData)
                }
            }
        }
    }
}
