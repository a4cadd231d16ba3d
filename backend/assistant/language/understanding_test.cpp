#include "backend/assistant/language/understanding.h"

#include <gtest/gtest.h>

#include "backend/assistant/language/known_requests.h"

namespace {

/// The tools of a plan; "ask" or "decline" otherwise.
std::string meant(const QString& request) {
  const Understanding understanding = understand(request);
  if (std::holds_alternative<Question>(understanding)) return "ask";
  if (std::holds_alternative<Refusal>(understanding)) return "decline";
  std::string tools;
  for (const Step& step : std::get<Plan>(understanding).steps)
    tools += (tools.empty() ? "" : " ") + std::string(step.tool);
  return tools;
}

TEST(Understanding, KnowsOtherWordingsTypedAndDictated) {
  const std::pair<const char*, const char*> cases[] = {
      // clang-format off
      {"apply everything", "accept_pending"},
      {"accept", "accept_pending"},
      {"improve the voices", "apply_velmor_auto"},
      {"make my voice sound better", "apply_velmor_auto"},
      {"make this part a bit faster", "ask"},
      {"more bass", "ask"},
      {"clean up the audio", "ask"},
      {"create a composition", "ask"},
      {"add a pause after \"checkout\"", "ask"},
      {"turn down the music", "ask"},
      {"turn it up by 3 dB", "ask"},
      {"give feedback", "ask_for_feedback"},
      {"I have some feedback", "ask_for_feedback"},
      {"speed this up by 20 percent", "change_speed"},
      {"make the selection 20% faster", "change_speed"},
      {"level out the words in this part", "correct_loudness"},
      {"make the volume even here", "correct_loudness"},
      {"make a new version named Final Cut", "create_composition"},
      {"start a new version called Short", "create_composition"},
      {"create a new version called Short and keep only the first minute", "create_composition keep_only"},
      {"Remove retakes", "decline"},
      {"Make sentences clearer and shorter", "decline"},
      {"summarise the episode", "decline"},
      {"write show notes", "decline"},
      {"reduce the echo", "decline"},
      {"make the pauses longer", "decline"},
      {"make the first minute louder", "decline"},
      {"turn down the last ten seconds by 3 dB", "decline"},
      {"mute the first five seconds", "decline"},
      {"turn the music down in the first minute", "decline"},
      {"the first minute is too quiet, turn Ann up", "set_speaker_gain"},
      {"extend all pauses to one second", "decline"},
      {"translate this", "decline"},
      {"never remove the ums", "decline"},
      {"remove the music unless it is quiet", "decline"},
      {"delete \"um\" but not the first one", "decline"},
      {"remove everything from \"Before we go on\" until \"at checkout\"", "delete_between"},
      {"delete from before we go on through at checkout", "delete_between"},
      {"cut \"um\" and \"uh\"", "delete_between delete_between"},
      {"delete the first 10 seconds and the last 5 seconds", "delete_between delete_between"},
      {"delete \"um\", \"uh\" and \"er\"", "delete_between delete_between delete_between"},
      {"cut the first 10 seconds and play", "delete_between set_playback"},
      {"remove the Teaser version", "delete_composition"},
      {"delete \"Teaser\" composition", "delete_composition"},
      {"could you clean out all those ums", "delete_fillers"},
      {"I'd like all the filler words gone", "delete_fillers"},
      {"remove the filler words and the swear words", "delete_fillers delete_profanity"},
      {"remove the fillers and the repeated words and shorten pauses to half a second", "delete_fillers remove_adjacent_repeats shorten_pauses"},
      {"remove filler words, shorten the pauses and even out the speakers", "delete_fillers shorten_pauses set_auto_level"},
      {"delete all the \"you know\"s", "delete_phrases"},
      {"remove every instance of \"you know\"", "delete_phrases"},
      {"censor the swear words", "delete_profanity"},
      {"remove any profanity in this episode", "delete_profanity"},
      {"delete the line that mentions Lisbon", "delete_sentences"},
      {"remove the sentence where he says \"damn brick\"", "delete_sentences"},
      {"remove every silence longer than 3s", "delete_silences"},
      {"cut all the gaps over 2 seconds", "delete_silences"},
      {"delete speaker 3", "delete_speaker"},
      {"cut out everything that Bob said", "delete_speaker"},
      {"detect breaths", "detect_breaths"},
      {"look for breaths", "detect_breaths"},
      {"copy this version", "duplicate_composition"},
      {"make a copy of this version", "duplicate_composition"},
      {"turn this into a short clip", "duplicate_composition keep_only"},
      {"make a teaser out of the selection", "duplicate_composition keep_only"},
      {"list everything Ann says", "find_speaker"},
      {"where does Bob start talking", "find_speaker"},
      {"is sourdough mentioned anywhere", "find_text"},
      {"find every \"starter\"", "find_text"},
      {"what is waiting for review", "get_editor_state"},
      {"show me the mixer settings", "get_editor_state"},
      {"count the words", "get_transcript_stats"},
      {"how many words did we say", "get_transcript_stats"},
      {"start playing at \"the secret is patience\"", "go_to_words"},
      {"play it from \"Buy a scale\"", "go_to_words"},
      {"insert a two second silence after the word checkout", "insert_pause"},
      {"put 2 seconds of silence after \"checkout\"", "insert_pause"},
      {"what have I selected", "inspect_range"},
      {"which words are selected", "inspect_range"},
      {"I only want 0:30 to 1:00", "keep_only"},
      {"only keep the selection", "keep_only"},
      {"trim to the first three minutes", "keep_only"},
      {"cut the episode down to the first minute", "keep_only"},
      {"which compositions are there", "list_compositions"},
      {"how many versions are there", "list_compositions"},
      {"tell me the loudness", "measure_loudness"},
      {"what loudness does the episode have", "measure_loudness"},
      {"how many seconds is this", "measure_segments"},
      {"how long is it from \"the secret\" to \"the work\"", "measure_segments"},
      {"move the selection to the beginning", "move_between"},
      {"move \"Buy a scale\" to the start", "move_between"},
      {"export to Spotify", "open_export"},
      {"export it as an mp3", "open_export"},
      {"if I cut all pauses over 1 second in half how much time would that save", "preview_shorten_pauses"},
      {"what would I save by halving pauses over one second", "preview_shorten_pauses"},
      {"read the transcript", "read_transcript"},
      {"read this to me", "read_transcript"},
      {"redo the last change", "redo"},
      {"do it again", "redo"},
      {"throw the changes away", "reject_pending"},
      {"I don't like those edits, discard them", "reject_pending"},
      {"get rid of the stuttering", "remove_adjacent_repeats"},
      {"remove words that are repeated", "remove_adjacent_repeats"},
      {"name this version Final", "rename_composition"},
      {"rename it to Final", "rename_composition"},
      {"the third speaker is Sam", "rename_speaker"},
      {"name speaker 3 Sam", "rename_speaker"},
      {"repair the pop on the word patience", "repair_plosives"},
      {"remove the plosive at \"patience\"", "repair_plosives"},
      {"swap \"Flower Power\" for \"Flour Power\"", "replace_text"},
      {"fix the spelling of Flower Power to Flour Power", "replace_text"},
      {"replace 2019 with 2020 and change the audio too", "replace_with_voice"},
      {"make him say 2020 instead of 2019", "replace_with_voice"},
      {"set the pause after \"long winter\" to 1 second", "resize_pause"},
      {"reduce the silence following winter to a second", "resize_pause"},
      {"separate music from speech", "separate_background_music"},
      {"pull the music out onto its own track", "separate_background_music"},
      {"Separate the music. Then set it to -12 dB.", "separate_background_music set_background_music_level"},
      {"isolate the background noise", "separate_background_noise"},
      {"separate the noise", "separate_background_noise"},
      {"separate the noise and turn it down by 10 dB", "separate_background_noise set_background_noise_level"},
      {"make both speakers equally loud", "set_auto_level"},
      {"match the speakers' volumes", "set_auto_level"},
      {"background music to -12 dB", "set_background_music_level"},
      {"make the music -12 dB", "set_background_music_level"},
      {"less background noise", "set_background_noise_level"},
      {"there is too much background noise", "set_background_noise_level"},
      {"kill the noise in the selected part", "set_background_noise_range"},
      {"silence the background noise under this", "set_background_noise_range"},
      {"soften the breaths a little", "set_breath_reduction"},
      {"reduce breathing noises, medium", "set_breath_reduction"},
      {"set the loudness to -14 LUFS", "set_master_gain"},
      {"normalise the episode to -14", "set_master_gain"},
      {"hold the playback", "set_playback"},
      {"play it", "set_playback"},
      {"playback at 150%", "set_playback_speed"},
      {"half speed", "set_playback_speed"},
      {"turn the player down to 50%", "set_player_volume"},
      {"set volume to 50 percent", "set_player_volume"},
      {"switch plosive repair off", "set_plosive_repair"},
      {"activate plosive repair", "set_plosive_repair"},
      {"enable 3d audio with full width", "set_spatial"},
      {"spread the speakers out", "set_spatial"},
      {"Bob is speaking here", "set_speaker"},
      {"this was said by Bob", "set_speaker"},
      {"Bob needs to be 3 dB louder", "set_speaker_gain"},
      {"can you make Ann a little quieter", "set_speaker_gain"},
      {"set exciter to 40%", "set_velmor"},
      {"40% exciter", "set_velmor"},
      {"60% word levelling", "set_word_levelling_amount"},
      {"put word levelling at sixty", "set_word_levelling_amount"},
      {"turn word volume correction on", "set_word_volume_correction"},
      {"word volume correction off please", "set_word_volume_correction"},
      {"shorten every pause over 2 seconds to 0.5 seconds", "shorten_pauses"},
      {"pauses over two seconds should be half a second", "shorten_pauses"},
      {"pauses should be at most 0.7 seconds", "shorten_pauses"},
      {"show the original", "switch_composition"},
      {"switch back to Draft", "switch_composition"},
      {"open Teaser", "switch_composition"},
      {"skip to the end", "go_to_words"},
      {"show me what is said in the first 20 seconds", "transcript_lines"},
      {"what is he saying at 45 seconds", "transcript_lines"},
      {"delete the breaths in the selection", "treat_breaths"},
      {"take the breaths out of this part", "treat_breaths"},
      {"trim start and end", "trim_edge_silence"},
      {"remove silence from the beginning and the end", "trim_edge_silence"},
      {"trim the beginning and the end and export it as mp3", "trim_edge_silence open_export"},
      {"reverse that", "undo"},
      {"undo my last step", "undo"},
      // clang-format on
  };
  for (const auto& [request, expected] : cases)
    EXPECT_EQ(meant(QString::fromUtf8(request)), expected) << request;
}

/// They are what the user is offered.
TEST(Understanding, UnderstandsItsOwnExamples) {
  QStringList offered = actionCatalog();
  for (const KnownRequest& known : knownRequests()) offered << known.example;
  for (const QString& example : offered) {
    const Understanding understanding = understand(example);
    const auto* refusal = std::get_if<Refusal>(&understanding);
    EXPECT_TRUE(refusal == nullptr || !refusal->reason.isEmpty()) << example.toStdString();
  }
}

TEST(Understanding, LooksUpExactlyWhatWasNamed) {
  const auto target = [](const char* request) {
    return std::get<Plan>(understand(request)).steps.at(0).places.at(0).target;
  };
  EXPECT_EQ(target("cut the 2nd \"you know\"").occurrence, 2);
  EXPECT_EQ(target("cut thanks for having me").text, "thanks for having me");
  EXPECT_EQ(target("cut the last 1 minute 30 seconds").startMs, -90'000);
  EXPECT_EQ(target("cut 10 to 20 seconds").startMs, 10'000);
  EXPECT_EQ(target("cut from \"a b\" to the end").ends.size(), 2);
  EXPECT_EQ(std::get<Plan>(understand("new composition called Rock and Roll")).steps[0].arguments["name"],
            "Rock and Roll");
}

/// A question's options and its completion are requests themselves.
TEST(Understanding, AsksSoThatEveryAnswerLeadsOn) {
  const auto question = std::get<Question>(understand("undo, then play at 5x speed and stop"));
  EXPECT_EQ(meant(question.options.last().request), "undo set_playback_speed set_playback");
  EXPECT_EQ(meant(QString(question.completion).replace(kBlank, "1.5")),
            "undo set_playback_speed set_playback");
}

TEST(Understanding, EndsSoonWhateverIsWritten) {
  for (const char* part : {"from the to ", "remove the ums and ", "every the first word ", "\"", "'",
                           "0:", "- ", "to ", "\xF0\x9F\x98\x80 "})
    EXPECT_NE(meant(QString::fromUtf8(part).repeated(2000 / int(qstrlen(part)))), "") << part;
  EXPECT_EQ(meant(QString(2001, u'a')), "decline");
  EXPECT_EQ(meant({}), "decline");
}

}  // namespace
