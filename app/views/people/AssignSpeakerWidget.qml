pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.PeopleViews

/// Chooses who a speaker is, or makes a new person.
FocusScope {
    id: root

    required property SpeakerAssignment assignment

    implicitWidth: picker.implicitWidth
    implicitHeight: picker.implicitHeight

    QtObject {
        id: values

        readonly property ContactCubit contacts: root.assignment.contacts
    }
    SearchPickerList {
        id: picker

        anchors.fill: parent
        focus: true
        hint: "Person's name or email..."
        items: root.assignment.people
        textOf: contact => contact.fullName + "\n" + contact.email
        loading: values.contacts.status === ContactStatus.Loading
        errorMessage: values.contacts.status === ContactStatus.Failure ? values.contacts.errorMessage : ""
        emptyTitle: "No one else in this recording"
        emptySubtitle: "Words can only move between the people already heard in this recording."
        delegate: BaseCard {
            id: card

            required property var modelData

            objectName: "person " + card.modelData.displayName
            width: ListView.view.width
            title: card.modelData.displayName
            searchQuery: picker.query
            isSelected: card.modelData.id === root.assignment.currentContactId
            isHighlighted: ListView.isCurrentItem
            usable: !root.assignment.busy
            leading: ContactAvatar {
                contacts: values.contacts
                person: card.modelData
            }
            actions: () => values.contacts.menuActions(card.modelData)
            onClicked: root.assignment.choose(card.modelData)
        }
        pinCreate: true
        picksOnlyMatch: true
        createDelegate: root.assignment.canCreate ? create : null
        onSelected: item => {
            // Choosing the present person takes the name away, which nobody wants who types it.
            if (picker.highlightedIndex < 0 && item.id === root.assignment.currentContactId)
                UIHelpers.close(root);
            else
                root.assignment.choose(item);
        }
        onCreated: text => root.assignment.createAndChoose(text)
        onDismissed: UIHelpers.close(root)
    }
    Component {
        id: create

        BaseCard {
            objectName: "createSpeaker"
            title: "Create New Speaker"
            isHighlighted: picker.createHighlighted
            usable: !root.assignment.busy
            leading: Avatar {
                size: AvatarSize.Xl
                add: true
            }
            onClicked: root.assignment.createAndChoose(picker.newText)
        }
    }
}
