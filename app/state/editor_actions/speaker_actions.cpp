/*
 * Carries out two assistant tools: giving a voice another name, and assigning words to another
 * speaker. Both load the speakers of the open recording with their display names and match the
 * text that was sent against ids and labels, and both answer with a refusal or "nothing to do"
 * before touching anything if that leads nowhere. Renaming changes the link between a speaker and
 * a contact and then refreshes the names shown; assigning edits the transcript and runs in a turn
 * of its own. KnownSpeakers is a snapshot, so labels in the replies are those from before the
 * change.
 */
#include "app/state/editor_actions/speaker_actions.h"

#include <QRegularExpression>
#include <algorithm>

#include "app/state/editing/text/speakers.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editor_actions/action_families.h"
#include "app/state/editor_actions/span_target.h"
#include "app/state/editor_actions/tool_arguments.h"
#include "core/wire/speaker_names.h"

namespace {

struct RenameSpeakerArgs {
  QString oldSpeakerName;
  QString newSpeaker;
};

struct SetSpeakerArgs {
  UnitSpan target;
  QString speakerName;
};

// Used for the wording of messages only: a raw id of the form 8-4-4-4-12 hex digits means nothing
// to a person, so it is not repeated to them.
bool looksLikeEmbeddingId(const QString& text) {
  static const QRegularExpression kId(
      QStringLiteral("^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$"),
      QRegularExpression::CaseInsensitiveOption);
  return kId.match(text.trimmed()).hasMatch();
}

// Names that ask for the label to be taken away rather than for a new contact. Blanks around the
// name and its case don't matter, so " Nobody " counts. Words listed here can't be given to a
// speaker as a name.
bool meansUnlabelled(const QString& name) {
  static const QStringList kWords = {"",       "unknown", "unknown speaker", "unlabelled", "unlabeled",
                                     "no one", "noone",   "nobody",          "none",       "no name"};
  return kWords.contains(name.trimmed().toLower());
}

// Lists the speakers there are, so that the assistant can correct itself without another call.
// Both texts go into one `arg` call, which fills them in a single pass; a "%2" inside a name is
// left alone.
QString notFound(const KnownSpeakers& speakers, const QString& query) {
  return QStringLiteral("Could not find %1 in this recording. The speakers here are: %2.")
      .arg(looksLikeEmbeddingId(query) ? QStringLiteral("that speaker") : '\'' + query + '\'',
           speakers.labelsOf(speakers.ids()).join(QStringLiteral(", ")));
}

// Ends the action by throwing, so callers need no result check. It runs before speakers are
// loaded, because KnownSpeakers itself also works without an assistant and would not notice.
void requireContacts(const ActionContext& context) {
  if (!context.assistant || !context.assistant->hasContacts())
    throw ActionEnded{ActionOutcome::refused(QStringLiteral("Speaker dependencies not configured"))};
}

// ---- "rename_speaker"

RenameSpeakerArgs parseRenameSpeaker(const Json& arguments) {
  const auto oldName = givenText(arguments, "old_speaker_name");
  const auto newName = givenText(arguments, "new_speaker");
  // Absent and empty are treated alike. Once this check is passed, both optionals hold a value and
  // can be dereferenced below.
  if (oldName.value_or(QString()).isEmpty() || newName.value_or(QString()).isEmpty())
    throw BadArguments{QStringLiteral("old_speaker_name and new_speaker are required"),
                       QStringLiteral("Send both as text: who to relabel, and what to call them.")};
  return {*oldName, *newName};
}

/// The transcript, exports and the assistant use the names from now on.
Task<> showNames(ActionContext context, QStringList speakerIds) {
  // The names are fetched first, as the argument of the sync, and so already reflect the link that
  // was just changed.
  co_await context.editing->speakers().syncSpeakerDisplayNames(
      context.scope, co_await context.assistant->linkedSpeakerDisplayNames(speakerIds));
  // Comes after the sync, so that whoever reacts to it finds the new names in place.
  context.editing->speakers().notifySpeakerLinksChanged();
}

// Relabels all speakers that the old name matches, so two voices with one label are renamed
// together. The checks go from cheap to costly, and links are changed only after contacts,
// sign-in, the match and the "already so" case are settled.
Task<ActionOutcome> renameSpeaker(ActionContext context, RenameSpeakerArgs args) {
  requireContacts(context);
  if (!co_await context.assistant->currentUserId())
    co_return ActionOutcome::refused(QStringLiteral("User not authenticated"));
  const KnownSpeakers speakers = co_await KnownSpeakers::load(context);
  const QStringList found = speakers.match(args.oldSpeakerName);
  if (found.isEmpty()) co_return ActionOutcome::nothingToDo(notFound(speakers, args.oldSpeakerName));

  // The wording is fixed before the change, so the reply can say that "Speaker 3" is now labelled
  // with the new name.
  const bool isOne = found.size() == 1;
  const QString subject =
      isOne ? speakers.labelFor(found.first()) : QStringLiteral("%1 speakers").arg(found.size());
  const QStringList labels = speakers.labelsOf(found);
  // Nothing is to be done only if each match already has exactly this label, upper and lower case
  // included. With two matches of which one has it, the count is 1 against 2 and the renaming goes
  // on.
  if (labels.count(args.newSpeaker) == labels.size())
    co_return ActionOutcome::nothingToDo(
        QStringLiteral("%1 already labelled %2.")
            .arg(isOne ? QStringLiteral("That speaker is") : subject + QStringLiteral(" are"),
                 args.newSpeaker),
        {{"units_updated", 0}});

  // Has to come before the relinking, which would otherwise take a word such as "unknown" for the
  // name of a contact.
  if (meansUnlabelled(args.newSpeaker)) {
    const int removed = co_await context.assistant->unlinkSpeakers(found);
    // A speaker who shows as "Speaker 3" has no link to remove. That is reported as nothing to do,
    // and the names are not refreshed.
    if (removed == 0)
      co_return ActionOutcome::nothingToDo(
          subject + QStringLiteral(" has no name attached, so there was nothing to remove."),
          {{"units_updated", 0}});
    // Refreshes the names of all speakers in the recording, not just of those that were matched.
    co_await showNames(context, speakers.ids());
    co_return ActionOutcome::committed(
        QStringLiteral("Removed the name from %1. They show as unlabelled in the transcript now.")
            .arg(subject),
        {{"units_updated", removed}});
  }

  const SpeakerRelink linked = co_await context.assistant->relinkSpeakers(found, args.newSpeaker);
  // A failed relink returns before the names are refreshed, so the transcript keeps what it
  // showed.
  if (!linked.error.isEmpty()) co_return ActionOutcome::failed(linked.error);
  co_await showNames(context, speakers.ids());
  // Prefers the contact's own name to the one that was typed, since the link may lead to a contact
  // written differently. "units_updated" counts speakers here, not words.
  co_return ActionOutcome::committed(QStringLiteral("%1 %2 now labelled %3.")
                                         .arg(subject, isOne ? QStringLiteral("is") : QStringLiteral("are"),
                                              linked.contactName.value_or(args.newSpeaker)),
                                     {{"units_updated", found.size()}});
}

// ---- "set_speaker"

SetSpeakerArgs parseSetSpeaker(const Json& arguments) {
  const QString name = givenText(arguments, "speaker_name").value_or(QString()).trimmed();
  // Read before the name is checked, so when both are missing the complaint is about the target.
  const UnitSpan target = requiredTarget(arguments);
  // The name was trimmed above, so one made of blanks is refused as well.
  if (name.isEmpty())
    throw BadArguments{QStringLiteral("speaker_name is required"),
                       QStringLiteral("Send the name of an existing speaker.")};
  return {target, name};
}

/// Whether nobody else speaks in the span.
bool isAlreadyOf(const QString& speakerId, const TranscriptSnapshot& transcript, UnitRange units) {
  // Stays false for a span of nothing but pauses or words already marked for deletion. Such a span
  // is then not reported as belonging to the speaker; it goes on to the edit, which can answer
  // that there were no words to reassign.
  bool hasWords = false;
  for (const TranscriptUnit& unit : transcript.units(units)) {
    // Pauses and words waiting to be deleted have no say: a span with Bob's words and a pending
    // word of Ann's still counts as Bob's.
    if (unit.isSilence() || unit.isPendingDelete()) continue;
    if (unit.speakerId() != speakerId) return false;
    hasWords = true;
  }
  return hasWords;
}

// The part that runs inside the turn. It loads the speakers and resolves the span there, so both
// belong to the state that the edit is made on.
Task<ActionOutcome> setSpeakerInTurn(ActionContext context, SetSpeakerArgs args) {
  const KnownSpeakers speakers = co_await KnownSpeakers::load(context);
  const QStringList found = speakers.match(args.speakerName);
  if (found.isEmpty()) co_return ActionOutcome::nothingToDo(notFound(speakers, args.speakerName));
  // Unlike renaming, which takes all matches, words can go to one speaker only, so several matches
  // end here with their labels listed.
  if (found.size() > 1)
    co_return ActionOutcome::nothingToDo(
        QStringLiteral("'%1' matches more than one speaker: %2.")
            .arg(args.speakerName, speakers.labelsOf(found).join(QStringLiteral(", "))));

  const QString label = speakers.labelFor(found.first());
  // Done after the speaker is settled, so an unknown name doesn't cost a lookup in the engine. It
  // ends the action itself if the words are not found.
  const ResolvedSpan span = co_await resolveUnitSpan(context, args.target);
  if (isAlreadyOf(found.first(), context.state().transcript, span.units))
    co_return ActionOutcome::nothingToDo(QStringLiteral("\"%1\" is already %2's.").arg(span.text, label));
  // Passes the first and the last position of the span, both inclusive, and the id of the speaker
  // rather than the label.
  const EditResult result = co_await context.editing->text().assignSpeakerAtIndices(
      context.scope, {span.units.first, span.units.last()}, found.first());
  // Refused and Failed get their own sentences and return here; the results that remain are worded
  // by editResultOutcome.
  if (result == EditResult::Refused)
    co_return ActionOutcome::refused(QStringLiteral("The editor is not accepting edits right now."));
  if (result == EditResult::Failed)
    co_return ActionOutcome::failed(QStringLiteral("Changing the speaker failed."));
  ActionOutcome outcome = editResultOutcome(
      result, {.description = QStringLiteral("Changed the speaker of \"%1\" to %2.").arg(span.text, label),
               .nothingToDo = QStringLiteral("There were no words to reassign.")});
  // The label and the text are added only when something was changed, so a reply of "nothing to
  // do" doesn't look like an assignment.
  if (result == EditResult::Applied) outcome.result = {{"speaker_name", label}, {"text", span.text}};
  co_return outcome;
}

// Checks what it can before waiting for the turn, so a call that can't succeed doesn't hold up
// other edits.
Task<ActionOutcome> setSpeaker(ActionContext context, SetSpeakerArgs args) {
  context.engine();
  requireContacts(context);
  // The lambda copies `args` and hands them on by value, so the coroutine owns its arguments and
  // doesn't depend on the lambda staying alive.
  co_return co_await inOneTurn(context, [=](ActionContext turn) { return setSpeakerInTurn(turn, args); });
}

}  // namespace

// The ids come first because the names are asked for by id. Without an assistant the names stay
// empty, and the labels fall back to numbers.
Task<KnownSpeakers> KnownSpeakers::load(ActionContext context) {
  KnownSpeakers speakers;
  speakers.ids_ = context.editing->speakers().transcriptSpeakerIds();
  if (context.assistant) speakers.names_ = co_await context.assistant->speakerDisplayNames(speakers.ids_);
  co_return speakers;
}

// A blank name, or one that is just the id again, counts as no name. The number is the place among
// the ids plus one, so the third to speak is "Speaker 3"; the id should therefore be one from
// ids().
QString KnownSpeakers::labelFor(const QString& speakerId) const {
  const QString name = names_.value(speakerId).trimmed();
  if (!name.isEmpty() && name != speakerId) return name;
  return QStringLiteral("Speaker %1").arg(ids_.indexOf(speakerId) + 1);
}

QStringList KnownSpeakers::labelsOf(const QStringList& speakerIds) const {
  QStringList labels;
  for (const QString& id : speakerIds) labels << labelFor(id);
  return labels;
}

// Two speakers called Ann become "Ann (1f3a9c)" and "Ann (77b02e)", while a label that occurs once
// stays bare. Only the ids passed in are compared, so a namesake outside the list adds nothing.
QStringList KnownSpeakers::choicesOf(const QStringList& speakerIds) const {
  constexpr int kShownOfId = 6;
  const QStringList labels = labelsOf(speakerIds);
  QStringList choices;
  // Labels and ids are paired by index here, which is why the sorting waits until the choices are
  // complete.
  for (qsizetype i = 0; i < labels.size(); i++)
    choices << (labels.count(labels[i]) == 1
                    ? labels[i]
                    : QStringLiteral("%1 (%2)").arg(labels[i], speakerIds[i].left(kShownOfId)));
  choices.sort();
  return choices;
}

// An id beats a name: if one fits, apart from case and surrounding blanks, labels are not looked
// at. The result may hold several ids or none, and the callers decide what that means.
QStringList KnownSpeakers::match(const QString& query) const {
  QStringList found;
  for (const QString& id : ids_)
    if (id.compare(query.trimmed(), Qt::CaseInsensitive) == 0) found << id;
  if (!found.isEmpty()) return found;
  // The places returned are indices into the labels, which were made from `ids_` in the same
  // order, so they can be used on `ids_` directly.
  for (const qsizetype place : speakersMeantBy(query, labelsOf(ids_))) found << ids_[place];
  return found;
}

// Ties each tool name to the function that checks its arguments and the one that runs with them.
// set_speaker asks for CommitPolicy::commit, while rename_speaker keeps the defaults of the spec.
EditorActionRows speakerActions() {
  return {tool("rename_speaker", {}, nullptr, parseRenameSpeaker, renameSpeaker),
          tool("set_speaker", {.commitPolicy = CommitPolicy::commit}, nullptr, parseSetSpeaker, setSpeaker)};
}
