pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.Kit

/// The tile of one tool.
PressArea {
    id: root

    required property EditorTab tab
    property bool selected: false
    /// Draws the ground of the selected tile.
    property bool filled: root.selected

    width: 40
    height: 44 + name.height
    Accessible.role: Accessible.PageTab
    Accessible.name: root.tab.label
    Accessible.selected: root.selected
    Accessible.onPressAction: root.click()

    QtObject {
        id: values

        property int taps: 0
    }
    Connections {
        target: root

        function onClicked() {
            values.taps++;
        }
    }
    Rectangle {
        width: 40
        height: 40
        radius: 8
        color: root.filled ? Theme.bg4 : root.hovered && !root.selected ? Theme.hoverElevation(Theme.panelBg) : "transparent"

        OrvoIcon {
            anchors.centerIn: parent
            visible: root.tab.glyph === null
            name: root.tab.icon
            size: OrvoIconSize.Small
            color: root.selected ? Theme.accent : Theme.iconSecondary

            Behavior on color {
                ColorAnimation {
                    duration: Motion.reduced ? 0 : 320
                    easing.type: Easing.InOutCubic
                }
            }
        }
        Lazy {
            anchors.centerIn: parent
            width: implicitWidth
            height: implicitHeight
            active: root.tab.glyph !== null
            view: root.tab.glyph
            inputs: ({
                    selected: root.selected,
                    taps: values.taps
                })
        }
        Lazy {
            anchors.fill: parent
            active: root.tab.badge !== null
            view: root.tab.badge
            inputs: ({
                    selected: root.selected
                })
        }
    }
    OrvoText {
        id: name

        y: 44
        width: parent.width + 8
        x: -4
        horizontalAlignment: Text.AlignHCenter
        elide: Text.ElideRight
        maximumLineCount: 1
        look: TextStyles.bodyRegularXS
        text: root.tab.label
    }
    OnboardingTarget {
        stepId: root.tab.onboardingId
    }
}
