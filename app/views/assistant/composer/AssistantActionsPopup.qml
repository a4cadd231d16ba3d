pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppAssistant
import Orvo.AssistantViews
import Orvo.Kit

/// Everything that the assistant can be asked for.
Item {
    id: root

    required property EditorAssistantCubit assistant
    required property ChatContent content

    signal picked

    implicitHeight: Math.min(460, list.height + 24)

    OrvoText {
        x: 12
        y: 12
        visible: root.content.catalog.length === 0
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: "No actions available yet."
    }
    Flickable {
        id: view

        anchors.fill: parent
        clip: true
        contentHeight: list.height + 24
        boundsBehavior: Flickable.StopAtBounds

        Column {
            id: list

            x: 12
            y: 12
            width: view.width - 24
            spacing: 16

            Repeater {
                model: root.content.catalog.length

                Column {
                    id: section

                    required property int index
                    readonly property actionCatalogSection entries: root.content.catalog[section.index]

                    width: list.width
                    spacing: 4

                    Row {
                        height: 28
                        spacing: 8

                        OrvoIcon {
                            name: section.entries.icon
                            size: OrvoIconSize.Small
                        }
                        OrvoText {
                            look: TextStyles.bodyMediumM
                            text: section.entries.title
                        }
                    }
                    Repeater {
                        model: section.entries.options.length

                        AssistantSuggestionChip {
                            required property int index
                            readonly property askUserOption option: section.entries.options[index]

                            objectName: option.label
                            width: section.width
                            assistant: root.assistant
                            label: option.label
                            markdown: option.markdown
                            onChosen: {
                                root.assistant.questions.submitAskUserAnswer(root.content.catalogId, section.entries.questionId, [option.id]);
                                root.picked();
                            }
                        }
                    }
                }
            }
            Item {
                width: 1
                height: 20
                visible: root.content.catalog.length === 0
            }
        }
    }
    OrvoScrollbar {
        view: view
    }
}
