/*
 * Runs the contact repository against an account database and checks what its lists, watches and
 * voices then show. The tests write through the repository, and with SQL of their own where a row
 * needs another owner or a chosen time. `resultOf` yields the outcome of a task, while what a
 * watch reports comes later and is awaited with `waitFor`.
 */
#include "app/repositories/people/contact_repository.h"

#include <gtest/gtest.h>

#include "app/testing/account_database.h"
#include "testing/wait_for.h"

// `account` has to stay above `contacts`: members are built in this order, and the repository
// takes its database from it.
struct People : testing::Test {
  AccountDatabase account;
  ContactRepository contacts{account.database()};

  Contact add(const QString& first, const QString& last = {}, const std::optional<QString>& color = {}) {
    const Contact contact =
        Contact::create({.color = color, .firstName = first, .lastName = last, .ownerId = "me"});
    resultOf(contacts.create(contact));
    return contact;
  }
  static QStringList namesOf(const QList<Contact>& people) {
    QStringList names;
    for (const Contact& contact : people) names << contact.fullName();
    return names;
  }
  QStringList listed() { return namesOf(resultOf(contacts.getAll("me"))); }
};

TEST_F(People, AreListedByNameUntilTheyAreInTheTrash) {
  const Contact zoe = add("Zoe", "Adams");
  const Contact cher = add("Cher");
  add("Ann", "Berg");
  add("Abe", "Berg");
  // Belongs to another owner, which `add` can't do, and so must be missing from the list below.
  account.run("INSERT INTO contacts(id, owner_id, first_name) VALUES ('other', 'you', 'Stranger')");
  EXPECT_EQ(listed(), QStringList({"Zoe Adams", "Abe Berg", "Ann Berg", "Cher"}));

  QStringList trash;
  const WatchQuery watch = contacts.watchTrash("me", [&](QList<Contact> people) { trash = namesOf(people); });
  resultOf(contacts.softDelete(zoe.id));
  // Moves Zoe's deletion far into the past, as the two deletions could otherwise get the same
  // time. Cher, deleted after this line, is then surely the newer one.
  account.run("UPDATE contacts SET deleted_at = '2020-01-01T00:00:00.000Z' WHERE deleted_at IS NOT NULL");
  resultOf(contacts.softDelete(cher.id));
  EXPECT_TRUE(waitFor([&] { return trash == QStringList({"Cher", "Zoe Adams"}); }));
  EXPECT_EQ(listed(), QStringList({"Abe Berg", "Ann Berg"}));
  EXPECT_TRUE(resultOf(contacts.getById(zoe.id, "me"))->isDeleted());
  resultOf(contacts.restore(zoe.id));
  // Both get a voice and a row as host, so that the checks below can tell what goes with a removed
  // contact and what stays with a restored one.
  for (const Contact& contact : {zoe, cher}) {
    resultOf(contacts.nameVoice(contact.firstName, "talk", contact.id, "me"));
    account.run(
        "INSERT INTO recording_contacts(id, owner_id, contact_id, type) VALUES (?1, 'me', ?1, 'host')",
        {contact.id});
  }
  resultOf(contacts.remove(zoe.id));  // Chosen in the trash before she was taken out of it.
  EXPECT_EQ(listed().first(), "Zoe Adams");
  resultOf(contacts.remove(cher.id));
  EXPECT_FALSE(resultOf(contacts.getById(cher.id, "me")));
  EXPECT_EQ(account.rows("SELECT contact_id FROM recording_contacts"), QStringList(zoe.id));
  EXPECT_EQ(resultOf(contacts.getSpeakers("talk", {"Zoe", "Cher"})).keys(), QStringList("Zoe"));
}

TEST_F(People, AnEditLeavesWhatItDoesNotNameAsItIs) {
  const Contact ann = add("Ann", "Berg", "#B571D6");
  resultOf(contacts.update(ann.id, {.avatarFileId = "picture", .color = "#54ADA4"}));
  resultOf(contacts.update(ann.id, {.firstName = "Anna", .lastName = ""}));
  // The dash is in the place of the last name, which the empty text has removed. Picture and
  // colour come from the first edit and outlast the second.
  EXPECT_EQ(account.row("SELECT first_name, last_name, avatar_file_id, color FROM contacts"),
            "Anna - picture #54ADA4");
  // One that changes nothing isn't sent to the other devices.
  account.run("DELETE FROM ps_crud WHERE id > 0");
  resultOf(contacts.update(ann.id, {}));
  EXPECT_EQ(account.row("SELECT count(*) FROM ps_crud"), "0");
}

TEST_F(People, AVoiceKeepsTheNameThatItHasInOtherRecordings) {
  const Contact ann = add("Ann"), ben = add("Ben"), cleo = add("Cleo");
  // Gives the names in recordings 1, 2 and 3 with a space between them. A voice without a name
  // adds an empty text, so "Cleo Ben " means nobody in the third.
  const auto names = [&] {
    QStringList names;
    for (const char* recording : {"1", "2", "3"})
      names << resultOf(contacts.getSpeakers(recording, {"voice"})).value("voice").firstName;
    return names.join(' ');
  };
  const auto name = [&](const char* recording, const QString& contactId) {
    return resultOf(contacts.nameVoice("voice", recording, contactId, "me"));
  };
  const QStringList first = name("1", ann.id);
  EXPECT_EQ(names(), "Ann Ann Ann") << "who had no name gets it";
  const QStringList second = name("2", ben.id);
  EXPECT_EQ(names(), "Ann Ben Ann");
  name("1", cleo.id);
  const QStringList nobody = name("3", {});
  EXPECT_EQ(names(), "Cleo Ben ");
  // Taken back in another order than they were given. Without `nobody`, recording 3 falls back to
  // Ann, and without `second`, so does 2. Without `first` there is no Ann to fall back to, while
  // Cleo stays in 1, as her naming isn't taken back.
  for (const auto& [naming, left] :
       {std::pair(nobody, "Cleo Ben Ann"), {second, "Cleo Ann Ann"}, {first, "Cleo  "}}) {
    resultOf(contacts.takeNameBack(naming));
    EXPECT_EQ(names(), left);
  }
}

TEST_F(People, TheNewestOfTwoNamesHoldsAlsoOfThoseFromBeforeRecordingsHadTheirOwn) {
  const Contact ann = add("Ann"), ben = add("Ben");
  QString shown;
  const WatchQuery watch = contacts.watchSpeakers(
      "talk", {"voice"}, [&](const auto& speakers) { shown = speakers.value("voice").firstName; });
  // Two computers that didn't know of each other.
  for (const QString voice : {"voice", "voice talk"}) {
    // Ben's row is written last but has the older time, so Ann can only win by `created_at`.
    for (const auto& [contact, time] : {std::pair(ann, "2026-01-02"), std::pair(ben, "2026-01-01")})
      account.run(
          "INSERT INTO contact_voice_embeddings(id, contact_id, embedding_id, owner_id, created_at) VALUES "
          "(?, ?, ?, 'me', ?)",
          {voice + time, contact.id, voice, time});
    EXPECT_TRUE(waitFor([&] { return shown == "Ann"; }));
  }
  resultOf(contacts.nameVoice("voice", "talk", ben.id, "me"));
  EXPECT_TRUE(waitFor([&] { return shown == "Ben"; }));
  resultOf(contacts.nameVoice("voice", "talk", {}, "me"));
  EXPECT_TRUE(waitFor([&] { return shown.isEmpty(); }));
}
