pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorTranscript
import Orvo.Kit

/// The markers beside one unit. A double click or a right click opens an annotation's review.
Row {
    id: root

    required property AnnotationReview annotations
    /// Draws a marker. It gets `annotation`.
    required property Component marker
    property string unitId
    readonly property list<annotationMarker> markers: root.annotations.revision >= 0 ? root.annotations.markers(root.unitId) : []

    height: 24
    leftPadding: 4
    spacing: 2

    Repeater {
        model: root.markers.length

        PressArea {
            id: mark

            required property int index
            readonly property annotationMarker annotation: root.markers[mark.index]

            objectName: "annotation" + mark.annotation.key
            anchors.verticalCenter: parent.verticalCenter
            width: mark.annotation.width
            height: drawn.height
            cursorShape: Qt.PointingHandCursor
            tooltip: mark.annotation.isReviewed ? "" : mark.annotation.label  // It would lie on the review.
            tooltipPosition: OrvoTooltipPosition.Top
            Accessible.role: Accessible.Button
            Accessible.name: mark.annotation.label
            Accessible.selected: mark.annotation.isReviewed
            Accessible.onPressAction: mark.review()

            function review() {
                root.annotations.activate(mark.annotation.unitId, mark.annotation.key);
            }

            Lazy {
                id: drawn

                view: root.marker
                inputs: ({
                        annotation: mark.annotation
                    })
            }
            TapHandler {
                acceptedButtons: Qt.LeftButton
                onDoubleTapped: mark.review()
            }
            TapHandler {
                acceptedButtons: Qt.RightButton
                onTapped: mark.review()
            }
        }
    }
}
