#include "app/services/editor/audio_service.h"

#include <gtest/gtest.h>

#include "app/testing/account_database.h"
#include "bridge/transcript/transcript_builder.h"

namespace {

struct AudioServiceTest : testing::Test {
  AccountDatabase account;
  std::optional<QString> user = "me";
  AudioService audio{ContactRepository(account.database()), [this] { return user; }};

  Contact add(const QString& name, const std::optional<QString>& color) {
    Contact contact = Contact::create({.color = color, .firstName = name, .ownerId = "me"});
    account.run("INSERT INTO contacts(id, owner_id, first_name, color) VALUES (?, 'me', ?, ?)",
                {contact.id, name, color ? SqlValue(*color) : SqlValue()});
    return contact;
  }
  QStringList links() {
    return account.rows("SELECT contact_id, embedding_id FROM contact_voice_embeddings");
  }
};

TEST_F(AudioServiceTest, AVoiceBelongsToOnePerson) {
  const Contact ann = add("Ann", "#3ba4d7"), ben = add("Ben", {});
  resultOf(audio.linkSpeaker("voice", ann));
  resultOf(audio.linkSpeaker("other", ann));
  resultOf(audio.linkSpeaker("voice", ben));
  const auto found = resultOf(audio.loadContactsForSpeakerIds({"voice", "nobody"}));
  EXPECT_EQ(found.keys(), QStringList("voice"));
  EXPECT_EQ(found["voice"].id, ben.id);
  resultOf(audio.unlinkSpeaker("voice"));
  resultOf(audio.unlinkSpeaker("voice"));
  EXPECT_EQ(links(), QStringList(ann.id + " other"));

  user.reset();
  EXPECT_TRUE(resultOf(audio.loadContactsForSpeakerIds({"other"})).isEmpty());
  EXPECT_THROW(resultOf(audio.linkSpeaker("voice", ann)), std::runtime_error);
}

TEST_F(AudioServiceTest, SegmentsShowWhoSpeaks) {
  resultOf(audio.linkSpeaker("a", add("Ann", "#3ba4d7")));
  resultOf(audio.linkSpeaker("b", add("Ben", "blue")));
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
