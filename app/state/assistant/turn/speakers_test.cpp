/*
 * Ties speakers to contacts by name and checks the names shown, the address book and the hosts of
 * recordings. The first fixture needs no editor and looks at names and contacts alone. The second
 * one works on an open recording, where each change of a link is an edit that can be undone and
 * redone, and the hosts in the database have to follow. Both sign in and hand over the session and
 * the contacts before a speaker is asked for.
 */
#include <gtest/gtest.h>

#include "app/repositories/people/recording_contact_repository.h"
#include "app/state/assistant/testing/talking_assistant.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/testing/test_session.h"
#include "testing/print_text.h"

namespace {

const QString kAnn = "1b4e28ba-2fa1-41d2-883f-0016d3cca427", kBen = "1b4e28ba-2fa1-41d2-883f-0016d3cca428";

struct SpeakersForTheAssistant : testing::Test {
  // Members are initialised in the order they are declared: contacts is built from session, and
  // speakers from core, so these must stay in front.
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
    // The names come out in the order of the ids, which puts "host" last. The numbers go by the
    // place in this list: kAnn is second and becomes "Speaker 2", while "host" is shown as it is.
    return QStringList(resultOf(speakers.speakerDisplayNames({"host", kAnn, kBen})).values()).join(", ");
  }
};

struct SpeakersOfARecording : Talking<TenWordRecording> {
  TestSession account;
  std::shared_ptr<ContactCubit> contacts;

  AssistantSpeakers& speakers() { return assistant->speakers(); }
  void SetUp() override {
    // Comes first because speakers() reaches through assistant. TearDown goes the other way round.
    Talking::SetUp();
    account.signIn("ann");
    contacts = std::make_shared<ContactCubit>(account.cubit);
    speakers().setSpeakerDependencies({.session = account.cubit, .contacts = contacts});
  }
  void TearDown() override {
    contacts->close();
    Talking::TearDown();
  }
  EditResult undo() { return resultOf(editing->undoRedo().undoLastEdit(me())); }
};

}  // namespace

TEST_F(SpeakersForTheAssistant, AreNamedAfterTheirContacts) {
  EXPECT_EQ(names(), "Speaker 2, Speaker 3, host");
  // Outer blanks are dropped and inner ones reduced to one. The first word becomes the first name
  // and the rest the last name: "Ann" and "Maria Berg".
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kAnn}, " Ann  Maria   Berg ")).contactName, "Ann Maria Berg");
  // Named in one breath with the first one: nobody has heard of the new contact yet.
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kBen}, "ann maria berg")).contactName, "Ann Maria Berg");
  // One row for two links: the second name differs only in case and must find the same contact.
  EXPECT_EQ(session.text("SELECT group_concat(first_name || '|' || last_name) FROM contacts"),
            "Ann|Maria Berg");
  EXPECT_EQ(names(), "Ann Maria Berg, Ann Maria Berg, host");
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kBen}, "Ben")).contactName, "Ben");
  EXPECT_EQ(names(), "Ann Maria Berg, Ben, host");
  // Counts only the links that were there: kAnn had one and "host" had none.
  EXPECT_EQ(resultOf(speakers.unlinkSpeakers({kAnn, "host"})), 1);
  // Speakers without a contact are left out here, so kAnn gets no "Speaker" name.
  EXPECT_EQ(resultOf(speakers.linkedSpeakerDisplayNames({kAnn, kBen})).values(), QStringList("Ben"));
}

TEST_F(SpeakersForTheAssistant, LeaveWhoTheyWereTakenForInTheAddressBook) {
  // In SQL a text joined with null is null, and group_concat skips nulls. Without ifnull a contact
  // with an empty field would be missing from the list.
  const auto book = [&] {
    return session.text(
        "SELECT group_concat(first_name || '|' || ifnull(last_name, '') || '|' || ifnull(job_title, '') || "
        "'|' || ifnull(email, ''), ' ') FROM (SELECT * FROM contacts ORDER BY first_name)");
  };
  resultOf(contacts->createContact(
      {.email = "ann@example.org", .firstName = "Ann", .jobTitle = "Producer", .lastName = "Lee"}));
  resultOf(speakers.relinkSpeakers({kAnn}, "Ann Lee"));
  // A new name for a linked speaker leads to another contact. The old one isn't renamed and keeps
  // its job title and email.
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kAnn}, "Carla Ray")).contactName, "Carla Ray");
  EXPECT_EQ(names(), "Carla Ray, Speaker 3, host");
  EXPECT_EQ(book(), "Ann|Lee|Producer|ann@example.org Carla|Ray||");
  // The way back finds the existing contact, so the book still has two rows.
  EXPECT_EQ(resultOf(speakers.relinkSpeakers({kAnn}, "ann lee")).contactName, "Ann Lee");
  EXPECT_EQ(book(), "Ann|Lee|Producer|ann@example.org Carla|Ray||");
}

TEST_F(SpeakersForTheAssistant, StayAsTheyAreWhenTwoPeopleHaveTheName) {
  for (const char* name : {"Ben", "ben"}) resultOf(contacts->createContact({.firstName = name}));
  // Case doesn't count, so both contacts match. The refusal comes as an error in the result, and
  // the speaker stays without a link.
  const SpeakerRelink refused = resultOf(speakers.relinkSpeakers({kBen}, "BEN"));
  EXPECT_EQ(refused.error, "More than one contact is called BEN. Choose a unique contact name.");
  EXPECT_EQ(names(), "Speaker 2, Speaker 3, host");
}

TEST_F(SpeakersOfARecording, AreWhoTheyWereAfterAnUndo) {
  const QStringList voices = {"aaaa", "bbbb"};
  const auto names = [&] {
    return QStringList(resultOf(speakers().linkedSpeakerDisplayNames(voices)).values()).join(", ");
  };
  resultOf(speakers().relinkSpeakers(voices, "Ann"));
  resultOf(speakers().relinkSpeakers({"aaaa"}, "Ben"));
  // Unlinking both voices is one edit, as is linking both. Three edits are there to undo, and each
  // undo brings back the names from before its edit, down to none at all.
  resultOf(speakers().unlinkSpeakers(voices));
  for (const char* before : {"Ben, Ann", "Ann, Ann", ""}) {
    EXPECT_EQ(undo(), EditResult::Applied);
    EXPECT_EQ(names(), before);
  }
  EXPECT_EQ(resultOf(editing->undoRedo().redoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(names(), "Ann, Ann");
}

TEST_F(SpeakersOfARecording, HostUnderTheNewNameWhatTheyHosted) {
  resultOf(speakers().relinkSpeakers({"aaaa", "bbbb"}, "Ben"));
  const Contact ben = resultOf(contacts->findContactsByName("Ben")).value(0);
  // Both recordings have the same text and host, but only "r" is open. "another" must keep its
  // host whatever happens to the speakers here.
  for (const char* id : {"r", "another"}) {
    account.run(
        "INSERT INTO recordings(id, owner_id, transcript_text) VALUES (?, 'ann', '[aaaa]: one [bbbb]: two')",
        {id});
    resultOf(RecordingContactRepository(account.cubit->db()).addHost(ben.id, "ann", id));
  }
  const auto hosts = [&] {
    return account.text(
        "SELECT group_concat(recording_id || ' ' || first_name, ', ') FROM (SELECT * FROM recording_contacts "
        "JOIN contacts ON contacts.id = contact_id ORDER BY recording_id)");
  };
  resultOf(speakers().relinkSpeakers({"aaaa"}, "Cleo"));
  EXPECT_EQ(hosts(), "another Ben, r Ben") << "he is still heard";
  // Now no voice of "r" is Ben's any more, so Cleo takes his place as its host.
  resultOf(speakers().relinkSpeakers({"bbbb"}, "Cleo"));
  EXPECT_EQ(hosts(), "another Ben, r Cleo");
}

TEST_F(SpeakersOfARecording, AreHostedByThoseWhoDidAfterAnUndo) {
  account.run("INSERT INTO recordings(id, owner_id, transcript_text) VALUES ('r', 'ann', '[aaaa]: one')");
  resultOf(speakers().relinkSpeakers({"aaaa"}, "Ben"));
  const auto eva = resultOf(contacts->createContact({.firstName = "Eva"}));  // Isn't heard.
  const Contact ben = resultOf(contacts->findContactsByName("Ben")).value(0);
  const auto hosts = [&] {
    return account.text(
        "SELECT group_concat(first_name, ' ') FROM (SELECT * FROM recording_contacts JOIN contacts ON "
        "contacts.id = contact_id ORDER BY first_name)");
  };
  // Ben, Eva or both host at first, and each time Eva alone is left after the relink. An undo
  // therefore can't just swap the names back: it has to restore exactly those who hosted before.
  for (const QStringList& before : {QStringList("Ben"), QStringList("Eva"), QStringList({"Ben", "Eva"})}) {
    account.run("DELETE FROM recording_contacts");
    for (const QString& host : before)
      resultOf(RecordingContactRepository(account.cubit->db())
                   .addHost(host == "Ben" ? ben.id : eva->id, "ann", "r"));
    resultOf(speakers().relinkSpeakers({"aaaa"}, "Eva"));
    // The second round undoes what was redone. It ends without a redo, so the voice is Ben's again
    // for the next start.
    for (int round = 0; round < 2; ++round) {
      EXPECT_EQ(hosts(), "Eva");
      EXPECT_EQ(undo(), EditResult::Applied);
      EXPECT_EQ(hosts(), before.join(' '));
      if (round == 0) EXPECT_EQ(resultOf(editing->undoRedo().redoLastEdit(me())), EditResult::Applied);
    }
  }
}
