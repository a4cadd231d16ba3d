#include "app/repositories/people/contact_repository.h"

#include <gtest/gtest.h>

#include <QTest>

#include "app/testing/account_database.h"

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
  account.run("INSERT INTO contacts(id, owner_id, first_name) VALUES ('other', 'you', 'Stranger')");
  EXPECT_EQ(listed(), QStringList({"Zoe Adams", "Abe Berg", "Ann Berg", "Cher"}));

  QStringList trash;
  const WatchQuery watch = contacts.watchTrash("me", [&](QList<Contact> people) { trash = namesOf(people); });
  resultOf(contacts.softDelete(zoe.id));
  resultOf(contacts.softDelete(cher.id));
  EXPECT_TRUE(QTest::qWaitFor([&] { return trash == QStringList({"Cher", "Zoe Adams"}); }));
  EXPECT_EQ(listed(), QStringList({"Abe Berg", "Ann Berg"}));
  EXPECT_TRUE(resultOf(contacts.getById(zoe.id, "me"))->isDeleted());
  resultOf(contacts.restore(zoe.id));
  for (const Contact& contact : {zoe, cher}) {
    resultOf(contacts.linkVoice("voice of " + contact.firstName, contact.id, "me"));
    account.run(
        "INSERT INTO recording_contacts(id, owner_id, contact_id, type) VALUES (?1, 'me', ?1, 'host')",
        {contact.id});
  }
  resultOf(contacts.remove(zoe.id));  // Chosen in the trash before she was taken out of it.
  EXPECT_EQ(listed().first(), "Zoe Adams");
  resultOf(contacts.remove(cher.id));
  EXPECT_FALSE(resultOf(contacts.getById(cher.id, "me")));
  for (const char* what : {"contact_voice_embeddings", "recording_contacts"})
    EXPECT_EQ(account.rows(QStringLiteral("SELECT contact_id FROM ") + what), QStringList(zoe.id)) << what;
}

TEST_F(People, AnEditLeavesWhatItDoesNotNameAsItIs) {
  const Contact ann = add("Ann", "Berg", "#B571D6");
  resultOf(contacts.update(ann.id, {.avatarFileId = "picture", .color = "#54ADA4"}));
  resultOf(contacts.update(ann.id, {.firstName = "Anna", .lastName = ""}));
  EXPECT_EQ(account.row("SELECT first_name, last_name, avatar_file_id, color FROM contacts"),
            "Anna - picture #54ADA4");
  // One that changes nothing isn't sent to the other devices.
  account.run("DELETE FROM ps_crud WHERE id > 0");
  resultOf(contacts.update(ann.id, {}));
  EXPECT_EQ(account.row("SELECT count(*) FROM ps_crud"), "0");
}

TEST_F(People, AVoiceIsOnePersonsWhereverTheLinksComeFrom) {
  const Contact ann = add("Ann"), ben = add("Ben");
  QHash<QString, Contact> byVoice;
  const WatchQuery watch =
      contacts.watchContactsByVoice("me", [&](QHash<QString, Contact> now) { byVoice = now; });
  // Named on two computers that didn't know of each other: the later name holds on both.
  for (const auto& [contact, time] : {std::pair(ann, "2026-01-02"), std::pair(ben, "2026-01-01")})
    account.run(
        "INSERT INTO contact_voice_embeddings(id, contact_id, embedding_id, owner_id, created_at) VALUES "
        "(?, ?, 'voice', 'me', ?)",
        {time, contact.id, time});
  EXPECT_TRUE(QTest::qWaitFor([&] { return byVoice.value("voice").id == ann.id; }));
  EXPECT_EQ(resultOf(contacts.getContactForEmbedding("voice", "me"))->id, ann.id);
  resultOf(contacts.linkVoice("voice", ben.id, "me"));
  EXPECT_EQ(account.row("SELECT contact_id FROM contact_voice_embeddings"), ben.id);
  EXPECT_TRUE(QTest::qWaitFor([&] { return byVoice.value("voice").id == ben.id; }));
  resultOf(contacts.unlinkVoice("voice", "me"));
  EXPECT_TRUE(QTest::qWaitFor([&] { return byVoice.isEmpty(); }));
}
