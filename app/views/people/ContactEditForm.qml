import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit

/// The fields of a person, to make a new one or to edit `person`. They scroll where the window is low; the
/// buttons below them stay in sight.
FocusScope {
    id: root

    required property ContactCubit contacts
    property contact person
    /// What the fields of somebody new begin with.
    property string firstName
    property string lastName
    /// The user's own contact keeps its address.
    property bool fixedEmail: false

    signal cancelled
    signal saved(person: contact)

    QtObject {
        id: values

        readonly property bool creating: root.person.id === ""

        function save() {
            firstName.validate();
            email.validate();
            form.save(firstName.text, lastName.text, jobTitle.text, email.text);
        }
    }
    component Field: OrvoTextField {
        id: editable

        /// The cursor was placed in it, or the text changed.
        signal touched

        width: parent.width
        onHasFocusChanged: if (editable.hasFocus)
            editable.touched()
        onEdited: editable.touched()
    }

    implicitWidth: 350
    implicitHeight: column.height + buttons.height + 24
    Keys.onReturnPressed: values.save()
    Keys.onEnterPressed: values.save()

    ContactForm {
        id: form

        contacts: root.contacts
        contact: root.person
        onSaved: saved => root.saved(saved)
    }
    Flickable {
        id: scroll

        anchors.top: parent.top
        anchors.bottom: buttons.top
        anchors.bottomMargin: 24
        width: parent.width
        contentHeight: column.height
        boundsBehavior: Flickable.StopAtBounds
        clip: contentHeight > height

        Column {
            id: column

            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(350, parent.width)
            spacing: 16

            Avatar {
                anchors.horizontalCenter: parent.horizontalCenter
                // "Save" stays in sight in a low window.
                size: root.Window.height < 730 ? AvatarSize.Preview : AvatarSize.Display
                unassigned: values.creating
                name: root.person.fullName !== "" ? root.person.fullName : "New Contact"
                imagePath: form.picturePath
                color: form.avatarColor
            }
            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                bottomPadding: 24
                spacing: 8

                OrvoButton {
                    objectName: "choosePicture"
                    variant: ButtonVariant.Ghost
                    size: ButtonSize.Large
                    label: form.hasPicture ? "Change" : "Add picture"
                    onClicked: form.choosePicture()
                }
                OrvoText {
                    anchors.verticalCenter: parent.verticalCenter
                    anchors.verticalCenterOffset: -12
                    visible: form.hasPicture
                    text: "or"
                }
                OrvoButton {
                    objectName: "removePicture"
                    visible: form.hasPicture
                    variant: ButtonVariant.Ghost
                    size: ButtonSize.Large
                    destructive: true
                    label: "Delete"
                    onClicked: form.removePicture()
                }
            }
            Field {
                id: firstName

                objectName: "firstName"
                label: "First Name*"
                hint: "First Name"
                text: values.creating ? root.firstName : root.person.firstName
                focus: true
                autofocus: true
                validator: text => form.firstNameError(text)
                // The cursor stands here from the beginning.
                onEdited: form.touch()
                onSubmitted: values.save()
            }
            Field {
                id: lastName

                objectName: "lastName"
                label: "Last Name"
                hint: "Last Name"
                text: values.creating ? root.lastName : root.person.lastName
                onTouched: form.touch()
                onSubmitted: values.save()
            }
            Field {
                id: jobTitle

                objectName: "jobTitle"
                label: "Job Title"
                hint: "Job Title"
                text: root.person.jobTitle
                onTouched: form.touch()
                onSubmitted: values.save()
            }
            Field {
                id: email

                objectName: "email"
                visible: !root.fixedEmail
                label: "Email"
                hint: "Email"
                inputMethodHints: Qt.ImhEmailCharactersOnly
                text: root.person.email
                validator: text => form.emailError(text)
                onTouched: form.touch()
                onSubmitted: values.save()
            }
        }
        OrvoScrollbar {
            view: scroll
        }
    }
    Row {
        id: buttons

        anchors.bottom: parent.bottom
        x: (root.width + column.width) / 2 - width
        spacing: 12

        OrvoButton {
            variant: ButtonVariant.Outlined
            label: "Cancel"
            onClicked: root.cancelled()
        }
        OrvoButton {
            objectName: "save"
            usable: form.canSave
            label: "Save"
            onClicked: values.save()
        }
    }
}
