import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// The shown folder's name and description, above its recordings.
Item {
    id: root

    required property AccountHolders account
    required property CardDrag cardDrag

    QtObject {
        id: values

        readonly property string id: root.account.navigation.folderId
        readonly property bool exists: values.id in root.account.folders.byId
    }
    OrvoText {
        anchors.centerIn: parent
        visible: !values.exists
        color: Theme.textSecondary
        text: "Folder not found"
    }
    Column {
        id: header

        x: 12
        y: 24
        width: parent.width - 35
        visible: values.exists
        spacing: 8

        InlineEditableText {
            objectName: "folderTitle"
            width: parent.width
            look: TextStyles.headerL
            backgroundColor: Theme.bg1
            text: root.account.folders.byId[values.id]?.title ?? ""
            onSubmitted: text => root.account.folderActions.rename(values.id, text)
        }
        InlineEditableText {
            objectName: "folderDescription"
            width: parent.width
            backgroundColor: Theme.bg1
            allowEmpty: true
            placeholder: "Click to add a description..."
            text: root.account.folders.byId[values.id]?.description ?? ""
            onSubmitted: text => root.account.folderActions.describe(values.id, text)
        }
    }
    PodcastList {
        anchors.top: header.bottom
        anchors.topMargin: 16
        anchors.bottom: parent.bottom
        width: parent.width
        visible: values.exists
        account: root.account
        cardDrag: root.cardDrag
        folderId: values.id
    }
}
