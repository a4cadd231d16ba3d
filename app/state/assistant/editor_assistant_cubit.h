/*
 * Holds the parts of one recording's assistant and answers for it on three sides: to the views
 * through properties, to the editor and to the tools through the two interfaces it implements. The
 * state sits in the core; the getters read it afresh, and stateChanged tells the views to read
 * again. Objects come from create(), which fills in the two parts that the constructor leaves
 * empty.
 */
#pragma once

#include "app/state/assistant/turn/assistant_connection.h"
#include "app/state/assistant/turn/assistant_speakers.h"
#include "app/state/open_recording/editor_assistant.h"

/// The assistant of one recording: what its panel shows, and all that can be asked of it. It forwards
/// nothing; each concern has a controller of its own:
///
///   assistant->connection().connect();
///   assistant->conversation().submitComposerText("Remove filler words");
///
/// Owned by whoever opened the recording, and closed by it. It only borrows the editing state.
class EditorAssistantCubit : public EditorAssistant, public AssistantToolDeps {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the recording's page")
  Q_PROPERTY(AssistantConversation* conversation READ conversationForViews CONSTANT)
  Q_PROPERTY(AssistantQuestions* questions READ questionsForViews CONSTANT)
  Q_PROPERTY(AssistantSpeakers* speakers READ speakersForViews CONSTANT)
  Q_PROPERTY(AssistantConnection* connection READ connectionForViews CONSTANT)

  Q_PROPERTY(AssistantConnectionStatuses::Value status READ status NOTIFY stateChanged)
  Q_PROPERTY(bool connected READ isConnected NOTIFY stateChanged)
  Q_PROPERTY(bool hungUp READ hasHungUp NOTIFY stateChanged)
  /// The conversation can be shown.
  Q_PROPERTY(bool hydrated READ isHydrated NOTIFY stateChanged)
  Q_PROPERTY(QString errorMessage READ errorMessage NOTIFY stateChanged)
  /// A turn runs.
  Q_PROPERTY(bool busy READ isBusy NOTIFY stateChanged)
  Q_PROPERTY(QStringList queuedMessages READ queuedMessages NOTIFY stateChanged)
  /// Replies that came while another panel was shown.
  Q_PROPERTY(int unreadCount READ unreadCount NOTIFY stateChanged)
  /// Tool panels whose rating the user is thanked for.
  Q_PROPERTY(QStringList ratedPanels READ ratedPanels NOTIFY stateChanged)

 public:
  static std::shared_ptr<EditorAssistantCubit> create(std::shared_ptr<TranscriptEditCubit> editing,
                                                      std::shared_ptr<AudioSettingsCubit> audio,
                                                      AssistantCore::Services services = {});
  ~EditorAssistantCubit() override;
  void close() override;

  const EditorAssistantState& state() const { return core_.state(); }
  /// Publishes the state.
  AssistantCore& core() { return core_; }
  AssistantConversation& conversation() { return conversation_; }
  AssistantQuestions& questions() { return questions_; }
  AssistantFeedback& feedback() { return feedback_; }
  AssistantSpeakers& speakers() { return speakers_; }
  // Relies on create() having built the connection; the constructor alone leaves the pointer null.
  AssistantConnection& connection() { return *connection_; }

  // For the editor's other views.
  bool isWorking() const override { return state().isProcessing; }
  // The values of a set come in no fixed order, so their positions mean nothing.
  QStringList unviewedPanelChanges() const override { return state().unviewedPanelChanges.values(); }
  void markEditorPanelViewed(const QString& panelId) override;
  void setCurrentSelection(std::optional<TimeRange> range) override;

  // For the tools.
  AudioSettingsCubit& audioSettings() override { return *audio_; }
  std::optional<ExportRange> selection() const override { return core_.currentSelection; }
  bool hasContacts() const override { return speakers_.hasContacts(); }
  // The answer is at hand; it is wrapped in a task to fit the interface.
  Task<std::optional<QString>> currentUserId() override { co_return speakers_.currentUserId(); }
  Task<QMap<QString, QString>> speakerDisplayNames(QStringList speakerIds) override {
    return speakers_.speakerDisplayNames(speakerIds);
  }
  Task<QMap<QString, QString>> linkedSpeakerDisplayNames(QStringList speakerIds) override {
    return speakers_.linkedSpeakerDisplayNames(speakerIds);
  }
  Task<SpeakerRelink> relinkSpeakers(QStringList speakerIds, QString name) override {
    return speakers_.relinkSpeakers(speakerIds, name);
  }
  Task<int> unlinkSpeakers(QStringList speakerIds) override { return speakers_.unlinkSpeakers(speakerIds); }

 private:
  // Private, because an object made this way still lacks tools_ and connection_, which close() and
  // connection() dereference.
  EditorAssistantCubit(std::shared_ptr<AudioSettingsCubit> audio, AssistantCore::Services services);
  void follow();

  // This part and the three below are never replaced once create() has returned, which is what
  // CONSTANT promises to the views.
  AssistantConversation* conversationForViews() { return &conversation_; }
  AssistantQuestions* questionsForViews() { return &questions_; }
  AssistantSpeakers* speakersForViews() { return &speakers_; }
  AssistantConnection* connectionForViews() { return connection_.get(); }
  AssistantConnectionStatus status() const { return state().status; }
  bool isConnected() const { return state().isConnected; }
  bool hasHungUp() const { return state().hasHungUp; }
  // Either is enough: with one message and sessionHydrated still false, there is already something
  // to show.
  bool isHydrated() const { return state().sessionHydrated || !state().messages.isEmpty(); }
  QString errorMessage() const { return state().errorMessage.value_or(QString()); }
  bool isBusy() const { return state().isBusy(); }
  QStringList queuedMessages() const { return state().queuedMessages; }
  int unreadCount() const { return state().unreadAgentResponseCount; }
  QStringList ratedPanels() const { return state().submittedPanelFeedbackKeys.values(); }

  // Must not be null: audioSettings() dereferences it. Sharing the ownership keeps that reference
  // valid as long as the assistant lives.
  const std::shared_ptr<AudioSettingsCubit> audio_;
  // Stands before the controllers, which take a reference to it while they are built. Members are
  // destroyed in reverse order, so the core also outlives them.
  AssistantCore core_;
  // What follow() saw last. It starts like isProcessing in a fresh state, so a first change
  // without a turn doesn't raise workingChanged.
  bool wasWorking_ = false;
  QSet<QString> seenPanelChanges_;
  // Shared by the conversation, the questions and the connection, which gives up whatever is still
  // open when it closes.
  OpenQuestions openQuestions_;
  AssistantConversation conversation_{core_, openQuestions_};
  AssistantQuestions questions_{core_, openQuestions_, conversation_};
  AssistantFeedback feedback_{core_};
  AssistantSpeakers speakers_{core_};
  // Filled by create(), since the tools take a shared pointer to this object and none exists yet
  // during construction.
  std::unique_ptr<AssistantTools> tools_;
  // Stands after tools_ and so is destroyed before them: its socket events refer to the tools.
  std::unique_ptr<AssistantConnection> connection_;
};
