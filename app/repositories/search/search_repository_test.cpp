/*
 * Checks on a real account database what a search finds and how its snippets read. The fixture
 * adds recordings for the owner "me" and turns the hits into one string, so a test can compare
 * ids, order and snippets at once. People, folders and trashed rows are written with plain SQL or
 * through the contact repository. Queries of two letters stand beside longer ones because the
 * shorter ones look only at titles.
 */
#include "app/repositories/search/search_repository.h"

#include <gtest/gtest.h>

#include "app/repositories/people/contact_repository.h"
#include "app/testing/account_database.h"

namespace {

// Both are longer than the 20 characters below which the excerpt code takes brackets for speech.
// The first is full of "dad", so a search for that word shows whether ids are mistaken for text.
const QString kAnnsVoice = "dadadadadadadadadadadada", kOtherVoice = "0123456789-0123456789-0";

struct Search : testing::Test {
  // Has to stay before the repository, since members are initialized in the order of their
  // declaration and the repository takes its database from here.
  AccountDatabase account;
  SearchRepository search{account.database()};

  // The recordings share one creation time, so their age can't decide the order of the hits.
  void add(const QString& id, const QString& title, const QString& transcript = {},
           const QString& summary = {}) {
    account.run(
        "INSERT INTO recordings(id, owner_id, title, summary, transcript_text, status, created_at) VALUES "
        "(?1, 'me', ?2, ?3, ?4, '600', '2026-01-01T00:00:00Z')",
        {id, title, summary, transcript});
  }
  /// Each as "id", or "id: snippet".
  QString found(const QString& query) {
    // Hits keep the order in which the search returns them. No hits give an empty string.
    QStringList hits;
    for (const auto& hit : resultOf(search.searchRecordings("me", query)))
      hits << hit.recording.id + (hit.snippet ? ": " + *hit.snippet : QString());
    return hits.join(" | ");
  }
};

}  // namespace

TEST_F(Search, ASnippetNamesWhoSaysIt) {
  const Contact ann = Contact::create({.firstName = "Ann", .ownerId = "me"});
  const ContactRepository contacts(account.database());
  resultOf(contacts.create(ann));
  resultOf(contacts.nameVoice(kAnnsVoice, "elsewhere", ann.id, "me"));
  add("talk", "Pilot",
      "[" + kOtherVoice + "]: We begin. [" + kAnnsVoice + "]: The Harbour was cold. [" + kOtherVoice +
          "]: The harbour, yes. A lighthouse.");
  // The excerpt runs on through what other voices say, without their markers. The name is that of
  // whoever says the first match, though the second "harbour" is somebody else's.
  EXPECT_EQ(found("harbour"),
            "talk: Ann: ...We begin. The 【Harbour】 was cold. The 【harbour】, yes. A lighthouse.");
  EXPECT_TRUE(found("lighthouse").startsWith("talk: Unknown: ..."));
  // Letters of a voice's id are nothing that anybody said.
  EXPECT_EQ(found("dad"), "");
  // An id can't supply the second word either, although the first one is really said.
  EXPECT_EQ(found("harbour dad"), "");
  add("family", "Family", "[" + kAnnsVoice + "]: My dad sails.");
  // The marker right before these words contains "dad" as well, so the search has to go on past
  // the id to reach the spoken one.
  EXPECT_EQ(found("dad"), "family: Ann: ...My 【dad】 sails.");
}

TEST_F(Search, FindsWhatTheTextSaysByNowAndWhatWasHeard) {
  const QString ann = "[" + kAnnsVoice + "]: ", other = "\n[" + kOtherVoice + "]: ";
  add("talk", "Pilot", ann + "I'm Fieryss! I thought so." + other + "Not me.");
  resultOf(search.noteText("talk", ann + "I'm furious! I thought so." + other + "Not me."));
  // Only the noted text has this word, and the excerpt ends with the changed paragraph. What was
  // heard, below, runs on into the next voice's words.
  EXPECT_EQ(found("furious"), "talk: Unknown: ...I'm 【furious】! I thought so.");
  EXPECT_EQ(found("fieryss"), "talk: Unknown: ...I'm 【Fieryss】! I thought so. Not me.");
  // It was taken back.
  resultOf(search.noteText("talk", ann + "I'm Fieryss! I thought so." + other));
  // A later note replaces the earlier one, so a word that stood only there is no longer found. The
  // heard text stays searchable whatever is noted.
  EXPECT_EQ(found("furious"), "");
  EXPECT_EQ(found("fieryss"), "talk: Unknown: ...I'm 【Fieryss】! I thought so. Not me.");
}

TEST_F(Search, ShowsTheSummaryBeforeTheTranscriptAndNothingBesideATitle) {
  add("a", "Boats", "All about boats", "Of boats");
  add("b", "Pilot", "All about boats", "Of boats and people");
  const QStringList hits = found("boats").split(" | ");
  // Compared as sets, because the order of these two hits isn't what is tested. "a" matches in its
  // title and so has no snippet, although its summary and transcript match too.
  EXPECT_EQ(QSet<QString>(hits.begin(), hits.end()), QSet<QString>({"a", "b: Of 【boats】 and people"}));
}

TEST_F(Search, ALongTranscriptIsCutAroundTheMatch) {
  // The 1500 repetitions make 16,500 characters, which puts the match beyond the first 16,000
  // bytes that TranscriptExcerpt::findInLong looks at.
  add("long", "Pilot",
      QString("many words ").repeated(1500) + "then Zanzibar " + QString("more words ").repeated(200));
  const QString hit = found("zanzibar");
  EXPECT_TRUE(hit.contains("words then 【Zanzibar】 more words")) << hit.toStdString();
  EXPECT_TRUE(hit.startsWith("long: ...") && hit.endsWith("...")) << hit.toStdString();
  // Leaves room for 40 characters before the match and 90 from it on, plus the id, the dots and
  // the brackets.
  EXPECT_LT(hit.size(), 160);
  // Japanese has no blanks at which it could be cut.
  add("unbroken", "Pilot", QString("海").repeated(2000) + "灯台の光" + QString("海").repeated(2000));
  EXPECT_LT(found("灯台の").size(), 160);
}

TEST_F(Search, TakesWhatIsTypedAsText) {
  add("el", "Él canta");
  add("odd", "100% \"NEAR(\" a_b * c");
  add("plain", "Something else");
  add("mike", "🎙️ Pilot");
  // These hold signs with a meaning in LIKE patterns or full-text queries. Taken as wildcards,
  // "%%%" would find everything and "_" any title; here they find only titles that contain them.
  const std::pair<const char*, const char*> cases[] = {
      {"él c", "el"},       {"ÉL C", "el"},      {"0%", "odd"},    {"_", "odd"},
      {"\"NEAR(\"", "odd"}, {"100% a_b", "odd"}, {"near(", "odd"}, {"%%%", ""},
      {"\"\"\"", ""},       {"* c", "odd"},      {"🎙️", "mike"}};
  for (const auto& [query, hit] : cases) EXPECT_EQ(found(query), hit) << query;
  EXPECT_EQ(found(QString(10000, 'x')), "");
  // Two thousand different words, 1000 to 2999, show that a pasted page is still answered, and
  // that it is found once a title holds it.
  QString page;
  for (int i = 0; i < 2000; i++) page += QString::number(1000 + i) + ' ';
  EXPECT_EQ(found(page), "");
  add("page", page);
  EXPECT_EQ(found(page), "page");
}

TEST_F(Search, ALongTranscriptThatWaitsForTheIndexIsFoundByItsTitle) {
  // Puts an entry for a row that this test never adds into the table of waiting texts, so
  // something is already waiting when the long transcript arrives.
  account.run("INSERT INTO ps_late_text(source, row) SELECT 'recordings', 99999");
  add("late", "Lighthouse keepers", QString("word ").repeated(5000));
  EXPECT_EQ(found("lighthouse"), "late");
}

TEST_F(Search, LeavesOutTheTrashAndOtherOwners) {
  for (const char* table : {"recordings", "contacts"}) {
    const QString name = table == QByteArray("contacts") ? "first_name" : "title";
    // The deletion mark is 'x', not a date: a value of any kind there puts the row in the trash.
    account.run(
        QStringLiteral("INSERT INTO %1(id, owner_id, %2, deleted_at) VALUES ('gone', 'me', 'Harbour', 'x'), "
                       "('there', 'me', 'Harbour', NULL), ('other', 'you', 'Harbour', NULL)")
            .arg(table, name));
  }
  account.run(
      "INSERT INTO folders(id, owner_id, title) VALUES ('mine', 'me', 'Old harbour'), ('other', 'you', "
      "'Harbour')");
  // Two letters and a whole word, so that the owner and the trash are respected however short the
  // query is.
  for (const char* query : {"ha", "harbour"}) {
    EXPECT_EQ(found(query), "there");
    const auto people = resultOf(search.searchContacts("me", query));
    EXPECT_TRUE(people.size() == 1 && people[0].id == "there");
    const auto folders = resultOf(search.searchFolders("me", query));
    EXPECT_TRUE(folders.size() == 1 && folders[0].id == "mine");
  }
}

TEST_F(Search, FindsWhatIsTypedWithoutAccents) {
  add("title", "Çelik");
  add("talk", "Pilot", "We met Ann Çelik and Łukasz Göran there");
  account.run("INSERT INTO contacts(id, owner_id, last_name) VALUES ('c', 'me', 'Çelik')");
  account.run("INSERT INTO folders(id, owner_id, title) VALUES ('f', 'me', 'Çelik')");
  for (const char* query : {"celik", "ÇELİK"}) {
    // The snippet keeps the accents as they were written, also when the query has none or is in
    // capitals with a dotted İ.
    EXPECT_EQ(found(query), "title | talk: We met Ann 【Çelik】 and Łukasz Göran there") << query;
    EXPECT_EQ(resultOf(search.searchContacts("me", query)).size(), 1) << query;
    EXPECT_EQ(resultOf(search.searchFolders("me", query)).size(), 1) << query;
  }
  // With two letters the transcript isn't searched, so "talk" is missing here.
  EXPECT_EQ(found("ce"), "title");
  // Unlike Ç or ö, Ł has no decomposition in Unicode, so dropping combining marks alone wouldn't
  // turn it into an L.
  EXPECT_TRUE(found("lukasz goran").startsWith("talk"));
}

TEST_F(Search, FindsPeopleByShortNames) {
  account.run("INSERT INTO contacts(id, owner_id, first_name, last_name) VALUES ('bo', 'me', 'Bo', 'Li')");
  // The words may come in any order and from different name fields, but "lo" below shows that one
  // word without a match rules the person out.
  EXPECT_EQ(resultOf(search.searchContacts("me", "li bo")).size(), 1);
  EXPECT_EQ(resultOf(search.searchContacts("me", "bo lo")).size(), 0);
}
