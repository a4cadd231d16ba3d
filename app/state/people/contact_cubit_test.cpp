#include "app/state/people/contact_cubit.h"

#include <gtest/gtest.h>

#include "app/state/people/transcription_cubit.h"
#include "app/testing/test_session.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"

struct PeopleOfAnAccount : testing::Test {
  TestSession session;
  std::shared_ptr<ContactCubit> people = std::make_shared<ContactCubit>(session.cubit);
  std::shared_ptr<TranscriptionCubit> speakers = std::make_shared<TranscriptionCubit>(session.cubit);

  void TearDown() override {
    people->close();
    speakers->close();
  }
  Contact add(const QString& name) {
    const auto contact = resultOf(people->createContact({.firstName = name}));
    EXPECT_TRUE(contact && waitFor([&] { return people->find(contact->id).has_value(); }));
    return contact.value_or(Contact());
  }
  bool shows(const QStringList& names) {
    return waitFor([&] {
      QStringList shown;
      for (const Contact& contact : people->contacts()) shown << contact.fullName();
      return people->status() == ContactStatus::Success && shown == names;
    });
  }
  bool hears(const QStringList& wanted) {
    return waitFor([&] {
      QStringList heard;
      for (const auto& attendee : speakers->state().getAttendeesForPodcast("talk"))
        heard << attendee.displayName() + ' ' + QString::number(attendee.segments);
      return heard == wanted;
    });
  }
};

TEST_F(PeopleOfAnAccount, ComeAndGoWithTheirAccount) {
  EXPECT_FALSE(resultOf(people->createContact({.firstName = "Too early"})));
  session.signIn("ann");
  EXPECT_TRUE(shows({}));
  const Contact ben = add("Ben");
  people->selectContact(ben);
  EXPECT_EQ(session.text("SELECT owner_id FROM contacts"), "ann");
  EXPECT_TRUE(resultOf(people->updateContact(ben.id, {.firstName = "Benno"})));
  EXPECT_TRUE(shows({"Benno"}));
  EXPECT_EQ(people->selectedContact().firstName, "Benno");
  EXPECT_EQ(resultOf(people->findContactsByName("  bENNO ")).size(), 1);
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  EXPECT_EQ(people->state().contacts, QList<Contact>());
  EXPECT_FALSE(people->hasSelectedContact());
}

TEST_F(PeopleOfAnAccount, EachNewOneLooksDifferentAsLongAsColoursLast) {
  session.signIn("ann");
  QSet<QString> colors;
  for (int i = 0; i < 8; i++) colors << add(QString::number(i)).color.value_or("none");
  EXPECT_EQ(colors.size(), 8);
  EXPECT_TRUE(colors.contains("#B571D6"));
}

TEST_F(PeopleOfAnAccount, LeaveTheSelectionWithTheList) {
  session.signIn("ann");
  const Contact a = add("a"), b = add("b"), c = add("c"), d = add("d");
  people->selectContact(a);
  people->toggleContactMultiSelection(c, false, {a.id, b.id, c.id, d.id});
  EXPECT_EQ(people->state().additionalSelectedContactIds, QStringList({b.id, c.id}));
  EXPECT_TRUE(resultOf(people->deleteContact(b.id)));
  EXPECT_TRUE(shows({"a", "c", "d"}));
  EXPECT_EQ(people->state().additionalSelectedContactIds, QStringList(c.id));
  EXPECT_TRUE(resultOf(people->bulkDeleteContacts({a.id, c.id})));
  EXPECT_TRUE(shows({"d"}));
  EXPECT_FALSE(people->hasSelectedContact());
  EXPECT_TRUE(resultOf(people->bulkRestoreContacts({a.id, b.id})));
  EXPECT_TRUE(shows({"a", "b", "d"}));
}

TEST_F(PeopleOfAnAccount, AreFoundByTheirVoicesInATranscript) {
  session.signIn("ann");
  const Contact ben = add("Ben"), cleo = add("Cleo");
  const auto name = [&](const char* voice, const Contact& contact) {
    resultOf(ContactRepository(session.cubit->db()).nameVoice(voice, "talk", contact.id, "ann"));
  };
  name("v1", ben);
  resultOf(speakers->loadAttendeesFromTranscriptText(
      "talk", "[v1]: one\n[v2] two [v1]: three [v3]x no label\n[unknown-voice]: four"));
  EXPECT_TRUE(hears({"Ben 2", "unknown-... 1", "v2 1"}));
  name("v2", ben);
  EXPECT_TRUE(hears({"Ben 2", "unknown-... 1"}));
  // Corrected, the second voice is somebody again.
  name("v2", cleo);
  EXPECT_TRUE(hears({"Ben 2", "Cleo 1", "unknown-... 1"}));
  resultOf(people->updateContact(cleo.id, {.firstName = "Ada"}));
  EXPECT_TRUE(hears({"Ada 1", "Ben 2", "unknown-... 1"}));
  resultOf(speakers->loadAttendeesFromTranscriptText("talk", ""));
  EXPECT_TRUE(hears({}));
}
