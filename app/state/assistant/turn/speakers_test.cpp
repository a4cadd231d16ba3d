#include <gtest/gtest.h>

#include "app/repositories/people/recording_contact_repository.h"
#include "app/state/assistant/testing/talking_assistant.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/testing/test_session.h"
#include "testing/print_text.h"

namespace {

const QString kAnn = "1b4e28ba-2fa1-41d2-883f-0016d3cca427", kBen = "1b4e28ba-2fa1-41d2-883f-0016d3cca428";

struct SpeakersForTheAssistant : testing::Test {
  TestSession session;
  std::shared_ptr<ContactCubit> contacts = std::make_shared<ContactCubit>(session.cubit);
  AssistantCore core{{}};
  AssistantSpeakers speakers{core};

  void SetUp() override {
    session.signIn("ann");
    speakers.setSpeakerDependencies({.session = session.cubit, .contacts = contacts});
  }
  void TearDown() override { contacts->close(); }
  QString names() {
    return QStringList(resultOf(speakers.speakerDisplayNames({"host", kAnn, kBen})).values()).join(", ");
  }
};

struct SpeakersOfARecording : Talking<TenWordRecording> {
  TestSession account;
};

}  // namespace

TEST_F(SpeakersForTheAssistant, AreNamedAfterTheirContacts) {
  EXPECT_EQ(names(), "Speaker 2, Speaker 3, host");
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kAnn}, " Ann  Maria   Berg ")).contactName, "Ann Maria Berg");
  // Named in one breath with the first one: nobody has heard of the new contact yet.
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kBen}, "ann maria berg")).contactName, "Ann Maria Berg");
  EXPECT_EQ(session.text("SELECT group_concat(first_name || '|' || last_name) FROM contacts"),
            "Ann|Maria Berg");
  EXPECT_EQ(names(), "Ann Maria Berg, Ann Maria Berg, host");
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kBen}, "Ben")).contactName, "Ben");
  EXPECT_EQ(names(), "Ann Maria Berg, Ben, host");
  EXPECT_EQ(resultOf(speakers.unlinkSpeakers({kAnn, "host"})), 1);
  EXPECT_EQ(resultOf(speakers.linkedSpeakerDisplayNames({kAnn, kBen})).values(), QStringList("Ben"));
}

TEST_F(SpeakersForTheAssistant, LeaveWhoTheyWereTakenForInTheAddressBook) {
  const auto book = [&] {
    return session.text(
        "SELECT group_concat(first_name || '|' || ifnull(last_name, '') || '|' || ifnull(job_title, '') || "
        "'|' || ifnull(email, ''), ' ') FROM (SELECT * FROM contacts ORDER BY first_name)");
  };
  const auto ann = resultOf(contacts->createContact(
      {.email = "ann@example.org", .firstName = "Ann", .jobTitle = "Producer", .lastName = "Lee"}));
  resultOf(contacts->linkVoice(kAnn, ann->id));
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kAnn}, "Carla Ray")).contactName, "Carla Ray");
  EXPECT_EQ(names(), "Carla Ray, Speaker 3, host");
  EXPECT_EQ(book(), "Ann|Lee|Producer|ann@example.org Carla|Ray||");
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kAnn}, "ann lee")).contactName, "Ann Lee");
  EXPECT_EQ(book(), "Ann|Lee|Producer|ann@example.org Carla|Ray||");
}

TEST_F(SpeakersForTheAssistant, HostUnderTheNewNameWhatTheyHosted) {
  const auto ben = resultOf(contacts->createContact({.firstName = "Ben"}));
  for (const QString& voice : {kAnn, kBen}) resultOf(contacts->linkVoice(voice, ben->id));
  // Both voices are heard in the second recording, and none of them in the last one.
  for (const auto& [id, text] : {std::pair("1", '[' + kBen + "]: one"),
                                 {"2", '[' + kBen + "]: one [" + kAnn + "]: two"},
                                 {"3", QStringLiteral("[host]: one")}}) {
    session.run("INSERT INTO recordings(id, owner_id, transcript_text) VALUES (?, 'ann', ?)", {id, text});
    resultOf(RecordingContactRepository(session.cubit->db()).addHost(ben->id, "ann", id));
  }
  const auto hosts = [&] {
    return session.text(
        "SELECT group_concat(recording_id || first_name, ' ') FROM (SELECT * FROM recording_contacts JOIN "
        "contacts ON contacts.id = contact_id ORDER BY recording_id)");
  };
  resultOf(speakers.relinkSpeakers({kBen}, "Benjamin"));
  EXPECT_EQ(hosts(), "1Benjamin 2Ben 3Ben");
  resultOf(speakers.relinkSpeakers({kBen}, "Ben"));
  EXPECT_EQ(hosts(), "1Ben 2Ben 3Ben");
}

TEST_F(SpeakersForTheAssistant, StayAsTheyAreWhenTwoPeopleHaveTheName) {
  for (const char* name : {"Ben", "ben"}) resultOf(contacts->createContact({.firstName = name}));
  const SpeakerRelink refused = resultOf(speakers.relinkSpeakers({kBen}, "BEN"));
  EXPECT_EQ(refused.error, "More than one contact is called BEN. Choose a unique contact name.");
  EXPECT_EQ(names(), "Speaker 2, Speaker 3, host");
}

TEST_F(SpeakersOfARecording, AreWhoTheyWereAfterAnUndo) {
  account.signIn("ann");
  const auto contacts = std::make_shared<ContactCubit>(account.cubit);
  AssistantSpeakers& speakers = assistant->speakers();
  speakers.setSpeakerDependencies({.session = account.cubit, .contacts = contacts});
  const QStringList voices = {"aaaa", "bbbb"};
  resultOf(speakers.relinkSpeakers(voices, "Ann"));
  resultOf(speakers.relinkSpeakers({"aaaa"}, "Ben"));
  resultOf(speakers.unlinkSpeakers(voices));
  for (const char* names : {"Ben, Ann", "Ann, Ann", ""}) {
    EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
    EXPECT_EQ(QStringList(resultOf(speakers.linkedSpeakerDisplayNames(voices)).values()).join(", "), names);
  }
  EXPECT_EQ(resultOf(editing->undoRedo().redoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(resultOf(speakers.linkedSpeakerDisplayNames(voices)).values(), QStringList({"Ann", "Ann"}));
  contacts->close();
}

TEST_F(SpeakersOfARecording, AreHostedByThoseWhoDidAfterAnUndo) {
  account.signIn("ann");
  const auto contacts = std::make_shared<ContactCubit>(account.cubit);
  AssistantSpeakers& speakers = assistant->speakers();
  speakers.setSpeakerDependencies({.session = account.cubit, .contacts = contacts});
  const RecordingContactRepository repository(account.cubit->db());
  const auto ben = resultOf(contacts->createContact({.firstName = "Ben"})),
             eva = resultOf(contacts->createContact({.firstName = "Eva"}));
  resultOf(contacts->linkVoice(kBen, ben->id));
  // Eva isn't heard. Ben hosts the first one, Eva the second, and both the third.
  for (const char* const id : {"1", "2", "3"})
    account.run("INSERT INTO recordings(id, owner_id, transcript_text) VALUES (?, 'ann', ?)",
                {id, '[' + kBen + "]: one"});
  for (const auto& [host, id] : {std::pair(ben, "1"), {eva, "2"}, {ben, "3"}, {eva, "3"}})
    resultOf(repository.addHost(host->id, "ann", id));
  const auto hosts = [&] {
    return account.text(
        "SELECT group_concat(recording_id || first_name, ' ') FROM (SELECT * FROM recording_contacts JOIN "
        "contacts ON contacts.id = contact_id ORDER BY recording_id, first_name)");
  };
  resultOf(speakers.relinkSpeakers({kBen}, "Eva"));
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(hosts(), "1Eva 2Eva 3Eva");
    EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
    EXPECT_EQ(hosts(), "1Ben 2Eva 3Ben 3Eva");
    EXPECT_EQ(resultOf(editing->undoRedo().redoLastEdit(me())), EditResult::Applied);
  }
  contacts->close();
}
