/*
 * Keeps one watch of Ann's appearances open while hosts, contacts, voices and recordings change,
 * and waits after each step for the list it should report. The steps build on each other, so their
 * order matters.
 */
#include "app/repositories/people/contact_appearances.h"

#include <gtest/gtest.h>

#include "app/repositories/people/contact_repository.h"
#include "app/repositories/people/recording_contact_repository.h"
#include "app/testing/account_database.h"
#include "testing/wait_for.h"

TEST(ContactAppearances, AreWhereTheVoicesOfThePersonAreHeard) {
  AccountDatabase account;
  const ContactRepository contacts(account.database());
  QHash<QString, QString> ids;
  for (const char* name : {"Ann", "Ben", "Cleo"}) {
    const Contact contact = Contact::create({.firstName = name, .ownerId = "me"});
    resultOf(contacts.create(contact));
    ids[name] = contact.id;
  }
  // Named in a recording that isn't listed, the voices still count in all others: a voice's first
  // naming holds in general, too.
  for (const auto& [voice, name] :
       {std::pair{"a1", "Ann"}, {"a2", "Ann"}, {"b1", "Ben"}, {"b2", "Ben"}, {"c", "Cleo"}})
    resultOf(contacts.nameVoice(voice, "elsewhere", ids[name], "me"));
  const auto add = [&](const char* id, const char* transcript) {
    // The id is also the time of creation, so "2" comes before "1".
    account.run(
        "INSERT INTO recordings(id, owner_id, title, status, created_at, transcript_text) VALUES (?1, "
        "'me', ?1, '600', ?1, ?2)",
        {id, transcript});
  };
  add("1", "[a1]: one [b1]: two [b2]: three");
  add("2", "[c]: one [a2]: two");
  add("3", "[b1]: one");
  QString shown;
  const auto watch =
      watchAppearances(account.database(), ids["Ann"], "me", [&](const QList<ContactAppearance>& found) {
        QStringList texts;
        for (const auto& each : found)
          texts << each.recording.id + (each.isHost ? " host " : " guest ") + each.othersLabel();
        shown = texts.join(" | ");
      });
  const auto shows = [&](const char* wanted) { return waitFor([&] { return shown == wanted; }); };
  resultOf(RecordingContactRepository(account.database()).addHost(ids["Ann"], "me", "1"));
  // Ben has two voices in "1" and is listed once. Recording "3" is missing, as Ann isn't heard
  // there.
  EXPECT_TRUE(shows("2 guest Cleo | 1 host Ben"));
  resultOf(contacts.softDelete(ids["Cleo"]));
  account.run("UPDATE recordings SET transcript_text = '[b1]: without her' WHERE id = '1'");
  EXPECT_TRUE(shows("2 guest "));
  // Gives a2 to Ben in recording "2" alone. Taking that back makes it Ann's again.
  const QStringList naming = resultOf(contacts.nameVoice("a2", "2", ids["Ben"], "me"));
  EXPECT_TRUE(shows(""));
  resultOf(contacts.takeNameBack(naming));
  EXPECT_TRUE(shows("2 guest "));
  account.run("DELETE FROM recordings WHERE id = '2'");
  EXPECT_TRUE(shows(""));
}
