pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppAssistant
import Orvo.AssistantViews
import Orvo.Kit

/// A question with its answers, or a choice of suggestions.
FocusScope {
    id: root

    required property EditorAssistantCubit assistant
    required property chatRow row
    readonly property askUserQuestion question: root.row.question
    property bool autofocus: true

    signal toggled(string optionId)
    signal chosen(string optionId)
    signal confirmed
    signal freeTextSubmitted(string text)
    /// A letter that begins words, and chooses no answer.
    signal written(string letter)

    QtObject {
        id: values

        readonly property int limit: 5
        property bool showsAll: false
        property bool writes: false
        readonly property int hidden: values.showsAll || root.question.isCatalog ? 0 : Math.max(0, root.question.options.length - values.limit)
        readonly property int shown: root.question.options.length - values.hidden
        /// A letter alone is an answer, one of several isn't: people type slowly, too. What is only ticked can be
        /// taken back.
        readonly property int pause: (root.question.multiSelect ? 1 : 3) * Application.styleHints.keyboardInputInterval
        readonly property string letters: root.row.asChips ? "" : "ABCDEFGHIJ"
        readonly property string spoken: [root.question.prompt, ...Array.from(root.question.options).slice(0, values.shown).map((option, place) => values.letters.charAt(place) + ": " + option.label + ".")].join(" ")
        /// Who had the keys before, and gets them back: what is typed next is no edit.
        property Item writer: null

        /// The letters that somebody types must not become answers.
        function isSomebodyWriting(): bool {
            const lines = root.Window.activeFocusItem as TextEdit;
            const line = root.Window.activeFocusItem as TextInput;
            return (lines !== null && !lines.readOnly && lines.text !== "") || (line !== null && line.text !== "");
        }
        function giveKeysBack() {
            if (root.activeFocus && values.writer)
                values.writer.forceActiveFocus();
        }
        function tap(index: int) {
            const id = root.question.options[index].id;
            if (root.question.multiSelect)
                return root.toggled(id);
            values.giveKeysBack();
            root.chosen(id);
        }
    }

    implicitHeight: column.height
    Accessible.role: Accessible.Grouping
    Accessible.name: values.spoken
    Accessible.ignored: root.row.asChips
    Component.onCompleted: {
        fade.start();
        if (!root.autofocus)
            return;
        if (values.isSomebodyWriting())
            return Speech.say(values.spoken);
        values.writer = root.Window.activeFocusItem;
        root.forceActiveFocus();
    }
    Keys.onPressed: event => {
        if (choice.running && event.text !== "") {
            choice.stop();
            root.written(choice.letter);
            event.accepted = false;  // It goes on to where the letter is now.
            return;
        }
        const place = values.letters.indexOf(event.text.toUpperCase());
        event.accepted = event.text !== "" && !values.writes && place >= 0 && place < values.shown && !Typing.wasWithin(values.pause, root);
        if (!event.accepted)
            return;
        choice.letter = event.text;
        choice.place = place;
        choice.start();
    }

    Timer {
        id: choice

        property string letter
        property int place

        interval: values.pause
        onTriggered: values.tap(choice.place)
    }
    NumberAnimation {
        id: fade

        target: root
        property: "opacity"
        from: 0
        to: 1
        duration: Motion.reduced ? 0 : 300
        easing.type: Easing.InQuad
    }
    Column {
        id: column

        width: parent.width

        OrvoText {
            width: parent.width
            bottomPadding: 12 - look.glyphShift
            visible: root.question.prompt !== ""
            wrapMode: Text.Wrap
            text: root.question.prompt
        }
        Column {
            width: parent.width
            visible: !root.row.asChips
            spacing: 8

            Repeater {
                model: root.row.asChips ? 0 : values.shown

                // Where the next question has fewer answers, the last ones stay a moment longer.
                AssistantQuestionOption {
                    required property int index

                    objectName: "option" + index
                    width: column.width
                    assistant: root.assistant
                    letter: values.letters.charAt(index)
                    label: root.question.options[index]?.label ?? ""
                    markdown: root.question.options[index]?.markdown ?? ""
                    selected: root.row.isTicked(root.question.options[index]?.id ?? "") || (choice.running && choice.place === index)
                    onChosen: values.tap(index)
                }
            }
            AssistantQuestionOption {
                objectName: "more"
                width: column.width
                visible: values.hidden > 0
                assistant: root.assistant
                label: "More (" + values.hidden + ")"
                onChosen: values.showsAll = true
            }
            AssistantQuestionOption {
                objectName: "other"
                width: column.width
                visible: root.question.allowFreeText && !values.writes
                assistant: root.assistant
                reserveLetterSlot: true
                label: root.question.freeTextLabel
                onChosen: values.writes = true
            }
        }
        Flow {
            width: parent.width
            visible: root.row.asChips
            spacing: 4

            Repeater {
                model: root.row.asChips ? values.shown : 0

                AssistantSuggestionChip {
                    required property int index

                    objectName: "chip" + index
                    width: Math.min(implicitWidth, column.width)
                    assistant: root.assistant
                    label: root.question.options[index]?.label ?? ""
                    markdown: root.question.options[index]?.markdown ?? ""
                    selected: root.row.isTicked(root.question.options[index]?.id ?? "")
                    onChosen: values.tap(index)
                }
            }
            AssistantSuggestionChip {
                objectName: "more"
                visible: values.hidden > 0
                assistant: root.assistant
                label: "More (" + values.hidden + ")"
                onChosen: values.showsAll = true
            }
            AssistantSuggestionChip {
                objectName: "other"
                visible: root.question.allowFreeText && !values.writes
                assistant: root.assistant
                label: root.question.freeTextLabel
                onChosen: values.writes = true
            }
        }
        Lazy {
            width: parent.width
            height: active ? implicitHeight + 8 : 0
            active: values.writes

            Item {
                implicitHeight: answer.implicitHeight

                AssistantFreeText {
                    id: answer

                    y: 8
                    width: parent.width
                    placeholder: root.question.freeTextPlaceholder
                    onSubmitted: text => {
                        values.giveKeysBack();
                        root.freeTextSubmitted(text);
                    }
                }
            }
        }
        Item {
            width: parent.width
            height: confirm.height + 12
            visible: root.question.multiSelect

            OrvoButton {
                id: confirm

                objectName: "confirm"
                y: 12
                anchors.right: parent.right
                size: ButtonSize.Small
                label: "Confirm"
                usable: root.question.accepts(root.row.ticked.length)
                onClicked: {
                    values.giveKeysBack();
                    root.confirmed();
                }
            }
        }
    }
}
