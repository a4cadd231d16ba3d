/*
 * Runs AudioService against a test database to check how speakers are linked, switched back and
 * shown. The fixture writes contacts straight into the table, while links are made through
 * nameSpeaker(), so lookups read what the service itself has stored.
 */
#include "app/services/editor/audio_service.h"

#include <gtest/gtest.h>

#include "app/testing/account_database.h"
#include "bridge/transcript/transcript_builder.h"

namespace {

struct AudioServiceTest : testing::Test {
  AccountDatabase account;
  // The service asks for this at each call, so resetting it signs the user out in the middle of a
  // test.
  std::optional<QString> user = "me";
  AudioService audio{ContactRepository(account.database()), [this] { return user; }, "talk"};

  Contact add(const QString& name, const std::optional<QString>& color) {
    Contact contact = Contact::create({.color = color, .firstName = name, .ownerId = "me"});
    account.run("INSERT INTO contacts(id, owner_id, first_name, color) VALUES (?, 'me', ?, ?)",
                {contact.id, name, color ? SqlValue(*color) : SqlValue()});
    return contact;
  }
  QStringList names(const QStringList& speakerIds) {
    QStringList names;
    // The map is sorted by speaker id, so names come in that order and not in the order asked for.
    for (const Contact& contact : resultOf(audio.loadContactsForSpeakerIds(speakerIds)))
      names << contact.firstName;
    return names;
  }
};

TEST_F(AudioServiceTest, ASpeakerIsOnePersonAndCanBeTheFormerOneAgain) {
  const Contact ann = add("Ann", "#3ba4d7"), ben = add("Ben", {});
  // Ann gets two speakers, to show that renaming one leaves the other alone.
  for (const char* speaker : {"voice", "other"}) resultOf(audio.nameSpeaker(speaker, ann.id));
  const auto swap = resultOf(audio.nameSpeaker("voice", ben.id));
  // Ben is in force before the first swap. Each round checks and then swaps, so the third swap
  // leaves Ann.
  for (const char* now : {"Ben", "Ann", "Ben"}) {
    EXPECT_EQ(names({"voice", "nobody"}), QStringList(now));
    resultOf(swap());
  }
  resultOf(audio.nameSpeaker("voice", {}));
  EXPECT_EQ(names({"other", "voice"}), QStringList("Ann"));

  user.reset();
  EXPECT_TRUE(names({"other"}).isEmpty());
  EXPECT_THROW(resultOf(audio.nameSpeaker("voice", ann.id)), std::runtime_error);
}

TEST_F(AudioServiceTest, SegmentsShowWhoSpeaks) {
  resultOf(audio.nameSpeaker("a", add("Ann", "#3ba4d7").id));
  resultOf(audio.nameSpeaker("b", add("Ben", "blue").id));
  // Six units make four segments: the silence does not break the run of "a". "c" has no contact
  // and shows its place, 2, and the last unit has no speaker at all.
  const auto segments =
      resultOf(audio.loadAudioSegments(makeTranscript({{.text = "Hello", .speakerId = "a"},
                                                       {.isSilence = true, .speakerId = "a"},
                                                       {.text = "there", .speakerId = "a"},
                                                       {.text = "Hi", .speakerId = "b"},
                                                       {.text = "Hm", .speakerId = "c"},
                                                       {.text = "Oh"}})));
  QStringList shown;
  for (const AudioSegment& segment : segments)
    shown << QStringList{segment.speakerId, segment.displayName(), segment.color.name(), segment.text}.join(
        ' ');
  EXPECT_EQ(shown, (QStringList{"a Ann #3ba4d7 Hello there", "b Ben #b571d6 Hi", "c 2 #a3a4a8 Hm",
                                "Unknown 3 #a3a4a8 Oh"}));
}

}  // namespace
