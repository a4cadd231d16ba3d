import QtQuick
import Orvo.Kit

/// Shows that something runs whose end nobody knows.
SpinnerArc {
    id: root

    /// One of ProgressSpinnerSize.
    property int size: ProgressSpinnerSize.Small

    implicitWidth: [12, 16, 24, 32][root.size]
    implicitHeight: implicitWidth
    stroke: [1, 2.5, 3.5, 3.5][root.size]
    color: Theme.brandSecondary
    Accessible.role: Accessible.Animation
    Accessible.name: "Loading"
}
