/*
 * Pins down how the models read text from the database, from metadata or from another device: what
 * is accepted, what it becomes and what is refused. The tests call the models directly, without a
 * database, and share no state. Formats that are both written and read are checked as round trips;
 * bad input must give an exception, an empty value or a fallback, whichever the model promises.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "app/models/contact.h"
#include "app/models/detected_languages.h"
#include "app/models/early_music_detection.h"
#include "app/models/multitrack_preparation.h"
#include "app/models/podcast_asset.h"
#include "app/models/recording_status.h"

TEST(DetectedLanguages, AreReducedToCodes) {
  // Region, case and outer blanks go, "NB" becomes "no", and a three-letter code passes as it is.
  // "english" and "é1" are no codes and give nothing.
  const std::pair<QString, std::optional<QString>> cases[] = {
      {"en-US", "en"}, {" PT_br ", "pt"}, {"NB", "no"}, {"eng", "eng"},
      {"english", {}}, {"", {}},          {"é1", {}}};
  for (const auto& [tag, code] : cases) EXPECT_EQ(normalizeLanguageCode(tag), code) << tag.toStdString();
  // The number 7 is skipped without spoiling the rest of the list, and "xx-1" still counts as
  // "xx".
  EXPECT_EQ(DetectedLanguages::fromColumns({}, R"(["de-AT","xx-1",7,"fr"])"),
            (DetectedLanguages{{}, {"de", "xx", "fr"}}));
  // A plain string where the list of others belongs gives no others, but the main language
  // survives.
  EXPECT_EQ(DetectedLanguages::fromAiMetadata(R"({"language":"nn","other_languages":"fr"})"),
            (DetectedLanguages{"no", {}}));
  for (const char* malformed : {"", "no json", "[1]", "{\"language\":3}"})
    EXPECT_EQ(DetectedLanguages::fromAiMetadata(malformed), DetectedLanguages()) << malformed;
}

TEST(RecordingStatus, AnUnknownCodeIsPending) {
  EXPECT_EQ(recordingStatusFromCode(401), RecordingStatus::TranscribingComplete);
  // No status has the code 250.
  EXPECT_EQ(recordingStatusFromCode(250), RecordingStatus::Pending);
  EXPECT_EQ(recordingStatusFromCode({}), RecordingStatus::Pending);
}

TEST(PodcastAsset, GoesThroughItsMetadataAndNamesItsFile) {
  const PodcastAsset transcript{"t1", "me", "r1", PodcastAssetKind::Transcript, "json"};
  EXPECT_EQ(transcript.filename(), "transcripts/t1.json");
  // The text is compared as a whole, so the order of the keys counts too.
  EXPECT_EQ(transcript.metadata(), R"({"owner":"me","recording":"r1","kind":"transcript","ext":"json"})");
  EXPECT_EQ(PodcastAsset::fromMetadata("t1", transcript.metadata()), transcript);
  // An avatar belongs to no recording, and that must come back as none, not as empty text.
  const PodcastAsset avatar{"a1", "me", {}, PodcastAssetKind::Avatar, "jpg"};
  EXPECT_EQ(PodcastAsset::fromMetadata("a1", avatar.metadata()), avatar);
  for (const char* malformed : {"", "[]", R"({"owner":"me","recording":null,"kind":"film","ext":"x"})"})
    EXPECT_THROW(PodcastAsset::fromMetadata("a", malformed), std::invalid_argument) << malformed;
}

TEST(PodcastAsset, ANameFromAnotherDeviceNeverLeavesTheFolder) {
  // In each pair one half is bad and the other valid, so that each rule is tested alone:
  // separators, empty parts, capitals and an extension of nine characters.
  for (const auto& [id, extension] : {std::pair{"../../x", "wav"},
                                      {"a/b", "wav"},
                                      {"", "wav"},
                                      {"a", "wav/.."},
                                      {"a", ""},
                                      {"a", "WAV"},
                                      {"a", "ninechars"}})
    EXPECT_THROW((PodcastAsset{id, "me", {}, PodcastAssetKind::Audio, extension}.filename()),
                 std::invalid_argument)
        << id << "." << extension;
}

TEST(MultitrackPreparation, KeepsItsDocument) {
  // 9000000000 doesn't fit into 32 bits, so a size that passed through an int would fail the
  // comparison below.
  const QString document =
      R"({"version":1,"title":"Talk","editedAt":"2026-01-02T03:04:05.000Z","revisionId":"v",)"
      R"("project":{"id":"p","bytes":9000000000},"sources":[{"id":"s","name":"Ann.wav","ext":"wav",)"
      R"("chunks":[{"id":"c1","bytes":67108864},{"id":"c2","bytes":1}]}],"deleted":false})";
  const auto read = MultitrackPreparation::fromDocument("m", "r", document);
  EXPECT_EQ(read.document(), document);
  // One project file and two chunks.
  EXPECT_EQ(read.files().size(), 3);
  EXPECT_FALSE(read.isTrashed());
  for (const char* refused : {R"({"version":2})", R"({"version":"1"})", R"({"version":1})", "none"})
    EXPECT_THROW(MultitrackPreparation::fromDocument("m", {}, refused), std::invalid_argument) << refused;
  for (const char* name : {R"("id":"p")", R"("id":"s")", R"("id":"c2")", R"("ext":"wav")"}) {
    // Turns "id":"p" into "id":"../p", one name per round, which shows that project, source, chunk
    // and extension are each checked.
    const QString outside = QString(document).replace(name, QString(name).replace(":\"", ":\"../"));
    EXPECT_THROW(MultitrackPreparation::fromDocument("m", {}, outside), std::invalid_argument) << name;
  }
}

TEST(EarlyMusicDetection, KeepsItsRanges) {
  const auto found = EarlyMusicDetection::create("r", "me", "2", "/a.wav", {{0.5, 12.25, 0.9}, {20, 21, 1}});
  EXPECT_EQ(EarlyMusicDetection::rangesFromJson(found.rangesJson()), found.ranges);
  // "end" and "confidence" are missing.
  EXPECT_THROW(EarlyMusicDetection::rangesFromJson(R"([{"start":1}])"), std::invalid_argument);
}

TEST(Contact, ShowsTheBestNameThatItHas) {
  // The blank fourth value becomes no job title, and the double space inside the last name a
  // single one. Below, the shown name falls back from the full name to the address and then to a
  // fixed text.
  Contact contact = Contact::create({{}, "a@b.org", "  Ann ", " ", " van  Dyk", "me"});
  EXPECT_EQ(contact.displayName(), "Ann van Dyk");
  EXPECT_EQ(contact.jobTitle, std::nullopt);
  contact.firstName.clear();
  contact.lastName.reset();
  EXPECT_EQ(contact.displayName(), "a@b.org");
  contact.email.reset();
  EXPECT_EQ(contact.displayName(), "Unnamed Contact");
}
