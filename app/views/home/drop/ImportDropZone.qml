import QtQuick
import Orvo.AppL10n
import Orvo.HomeViews
import Orvo.Kit

/// Invites to import a recording, over the whole pane.
Item {
    id: root

    /// Files hover over it.
    property bool active: false
    property bool canImport: false
    property bool showImportButton: false

    signal importRequested

    OrvoDropZone {
        anchors.centerIn: parent
        width: DetailPaneMetrics.contentMaxWidthFor(false, root.width)
        height: Math.min(implicitHeight, Math.max(0, root.height - 32))
        highlighted: root.active
        icon: "equalizer"
        iconStrokeScale: 0.8
        title: "Drop your recording here"
        subtitle: ImportFormats.importDropZonePrompt
        label: "Drop an audio or video file here, or activate to choose one."
        minHeight: Math.min(280, root.height - 32)
        canTap: root.canImport
        action: root.showImportButton ? choice : null
        onClicked: root.importRequested()
    }
    Row {
        id: choice

        visible: root.showImportButton
        spacing: 16

        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "or"
        }
        OrvoButton {
            objectName: "importHere"
            size: ButtonSize.Small
            variant: ButtonVariant.Outlined
            icon: "plus"
            label: "Import"
            usable: root.canImport
            onClicked: root.importRequested()
        }
    }
}
