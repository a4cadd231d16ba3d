#pragma once

#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editor_actions/editor_action_registry.h"
#include "app/state/editor_actions/editor_action_runner.h"
#include "app/state/editor_actions/testing/quiet_output.h"

/// An assistant whose user has linked some speakers to contacts.
struct FakeAssistant : AssistantToolDeps {
  std::shared_ptr<AudioSettingsCubit> audio =
      std::make_shared<AudioSettingsCubit>(std::make_shared<QuietOutput>(), std::make_shared<QuietOutput>());
  QMap<QString, QString> contacts;
  std::optional<ExportRange> selected;

  AudioSettingsCubit& audioSettings() override { return *audio; }
  std::optional<ExportRange> selection() const override { return selected; }
  bool hasContacts() const override { return true; }
  Task<std::optional<QString>> currentUserId() override { co_return "ann"; }
  Task<QMap<QString, QString>> speakerDisplayNames(QStringList ids) override {
    QMap<QString, QString> names;
    for (const QString& id : ids) names[id] = contacts.value(id, id);
    co_return names;
  }
  Task<QMap<QString, QString>> linkedSpeakerDisplayNames(QStringList ids) override {
    QMap<QString, QString> names = contacts;
    names.removeIf([&](const auto& contact) { return !ids.contains(contact.key()); });
    co_return names;
  }
  Task<SpeakerRelink> relinkSpeakers(QStringList ids, QString name) override {
    for (const QString& id : ids) contacts[id] = name;
    co_return {.contactName = name};
  }
  Task<int> unlinkSpeakers(QStringList ids) override {
    int removed = 0;
    for (const QString& id : ids) removed += contacts.remove(id);
    co_return removed;
  }
};

/// A recording with an assistant that calls the editor's tools as its service asks for it:
///
///   struct Levels : Assisted<TenWordRecording> {};
///   EXPECT_EQ(call("set_master_gain", {{"gain_db", 3}})["master_gain_db"], 3);
template <class Recording>
struct Assisted : Recording {
  std::shared_ptr<FakeAssistant> assistant = std::make_shared<FakeAssistant>();

  ActionContext context() const {
    return {this->editing, this->editing->scope(), QStringLiteral("call"), assistant};
  }
  /// Doesn't wait for it. The arguments must be good.
  Task<ActionOutcome> start(const char* tool, const Json& arguments, ActionContext context) {
    const EditorActionRegistration& action = *EditorActionRegistry::registrationFor(tool);
    return EditorActionRunner::run(action, std::move(context), action.parser(arguments, *assistant).value);
  }
  /// What the service gets back. Arguments that can't be used give {"error", "retry_hint"}.
  Json call(const char* tool, const Json& arguments = Json::object()) {
    const ToolArguments parsed = EditorActionRegistry::registrationFor(tool)->parser(arguments, *assistant);
    if (parsed.error) return {{"error", *parsed.error}, {"retry_hint", parsed.retryHint.value_or("")}};
    return resultOf(start(tool, arguments, context())).toWire();
  }
};

/// Whether the answer says at least this.
inline testing::AssertionResult says(const Json& answer, const char* expected) {
  Json patched = answer;
  patched.merge_patch(Json::parse(expected));
  if (patched == answer) return testing::AssertionSuccess();
  return testing::AssertionFailure() << answer << "\ndoesn't say\n" << expected;
}
