import QtQuick
import Orvo.HomeViews
import Orvo.Kit

/// A page of the settings: its name, and below it a column that scrolls.
DetailPaneLayout {
    id: root

    default property alias content: column.data
    property alias name: title.text
    property alias spacing: column.spacing

    title: DetailTitle {
        id: title

        look: TextStyles.headerL
    }

    Flickable {
        id: scroll

        objectName: "settingsPage"
        anchors.fill: parent
        contentHeight: column.height + DetailPaneMetrics.bottomRoom
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Column {
            id: column

            x: 12
            width: scroll.width - 24
            spacing: 24
        }
        OrvoScrollbar {
            view: scroll
        }
    }
}
