import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit

/// Asks for a new person, or edits one. It closes its dialog with the contact, or without an answer.
FocusScope {
    id: root

    required property ContactCubit contacts
    property string title
    property contact person
    property bool fixedEmail: false
    property string firstName
    property string lastName

    implicitWidth: 600
    implicitHeight: surface.implicitHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: root.title !== "" ? root.title : "Person"

    ModalSurface {
        id: surface

        anchors.fill: parent
        padding: 16

        Item {
            implicitHeight: header.height + 16 + form.implicitHeight

            Item {
                id: header

                width: parent.width
                height: close.height

                OrvoText {
                    anchors.verticalCenter: parent.verticalCenter
                    look: TextStyles.headerM
                    text: root.title
                }
                OrvoButton {
                    id: close

                    anchors.right: parent.right
                    variant: ButtonVariant.Ghost
                    size: ButtonSize.Small
                    icon: "close"
                    tooltip: "Close"
                    onClicked: UIHelpers.close(root)
                }
            }
            ContactEditForm {
                id: form

                anchors.top: header.bottom
                anchors.topMargin: 16
                anchors.bottom: parent.bottom
                width: parent.width
                focus: true
                contacts: root.contacts
                person: root.person
                fixedEmail: root.fixedEmail
                firstName: root.firstName
                lastName: root.lastName
                onCancelled: UIHelpers.close(root)
                onSaved: person => UIHelpers.close(root, person)
            }
        }
    }
}
