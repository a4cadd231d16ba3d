pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppAssistant
import Orvo.AssistantViews
import Orvo.Kit
import Orvo.ShellViews

/// What the assistant answered: its edits, its text, and what can be done with them.
Column {
    id: root

    required property EditorAssistantCubit assistant
    required property chatRow row

    signal suggestionTapped(string text)

    QtObject {
        id: values

        readonly property ReplyReveal reveal: root.row.reveal
        readonly property bool waits: values.reveal !== null && values.reveal.showsEditsOnly
        readonly property bool settled: !values.waits && (values.reveal === null || values.reveal.shownCharacters < 0)
        readonly property bool listsSuggestions: values.settled && root.row.suggestions.length > 0
        readonly property bool hasArticle: root.row.articleUrl !== "" && (root.row.hasTools ? values.settled : !values.waits)
    }

    spacing: 8

    Component {
        id: article

        SupportLinkCard {
            objectName: "article"
            title: root.row.articleTitle
            summary: root.row.articleSummary
            url: root.row.articleUrl
        }
    }
    Lazy {
        width: parent.width
        active: root.row.edits.length > 0
        visible: active && implicitHeight > 0

        AssistantCompletedEdits {
            edits: root.row.edits
            revealed: values.reveal !== null && values.waits ? values.reveal.shownEdits : 5
        }
    }
    MarkdownText {
        id: reply

        objectName: "reply"
        width: parent.width
        visible: !values.waits && root.row.text !== ""
        markdown: root.row.text
        // A screen reader would hear of each letter, and of nothing else meanwhile.
        shown: values.reveal !== null && !Speech.active ? values.reveal.shownCharacters : -1
        linkColor: Theme.brandPrimary
        selectByMouse: true
        Accessible.role: Accessible.Paragraph  // Of a static text Qt says the content, too.
        Accessible.name: "Jorvie: " + reply.getText(0, reply.length)
        onLinkActivated: link => ExternalLinks.openForeign(link)
    }
    Lazy {
        width: parent.width
        active: values.hasArticle && !root.row.hasTools
        visible: active
        view: article
    }
    Lazy {
        width: parent.width
        active: values.listsSuggestions
        visible: active

        Flow {
            id: chips

            objectName: "suggestions"
            spacing: 4

            Repeater {
                model: root.row.suggestions

                AssistantSuggestionChip {
                    required property string modelData

                    width: Math.min(implicitWidth, chips.width)
                    assistant: root.assistant
                    label: modelData
                    onChosen: root.suggestionTapped(modelData)
                }
            }
        }
    }
    Lazy {
        width: parent.width
        active: values.hasArticle && root.row.hasTools
        visible: active
        view: article
    }
    Lazy {
        width: parent.width
        active: values.settled && (root.row.vote !== "" || root.row.isLatest)
        visible: active

        FeedbackThumbsRow {
            selected: root.row.vote
            onFeedback: vote => AssistantDialogs.rateReply(root.assistant, root.row.voteId, vote)
        }
    }
}
