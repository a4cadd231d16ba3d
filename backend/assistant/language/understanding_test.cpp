#include "backend/assistant/language/understanding.h"

#include <gtest/gtest.h>

#include "backend/assistant/language/requests/known_requests.h"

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
      {"make this part a bit faster", "change_speed"},
      {"more bass", "set_velmor"},
      {"can we start with \"hello\"", "delete_between"},
      {"delete every um other than the first one", "delete_between"},
      {"he shouldn't say \"from Lisbon\", he moved away ages ago. Cut those two words", "delete_between"},
      {"turn off the autosave", "decline"},
      {"clean up the audio", "ask"},
      {"create a composition", "ask"},
      {"get rid of all the versions except this one", "ask"},
      {"cut 3 seconds", "ask"},
      {"can you delete a sentence for me?", "ask"},
      {"add a pause after \"checkout\"", "ask"},
      {"turn down the music", "set_background_music_level"},
      {"turn it up by 3 dB", "ask"},
      {"I only want to hear Ann", "ask"},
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
      {"cut \"um\" and \"uh\"", "delete_fillers"},
      {"delete the first 10 seconds and the last 5 seconds", "delete_between delete_between"},
      {"delete \"um\", \"uh\" and \"er\"", "delete_fillers"},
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
      {"how many seconds is this", "get_transcript_stats"},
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
      {"confirm all edits", "accept_pending"},
      {"okay do it, accept everything", "accept_pending"},
      {"I'm fine with the changes, apply them", "accept_pending"},
      {"accept everything and export it as mp3", "accept_pending open_export"},
      {"auto enhance the sound", "apply_velmor_auto"},
      {"turn on velmor auto", "apply_velmor_auto"},
      {"please optimise the voices automatically", "apply_velmor_auto"},
      {"can I leave you some feedback", "ask_for_feedback"},
      {"I have feedback for you", "ask_for_feedback"},
      {"speed the selection up to 1.1x", "change_speed"},
      {"speed up the first 10 seconds by 10 percent", "change_speed"},
      {"slow this down by 20 percent", "change_speed"},
      {"equalise the word volumes here", "correct_loudness"},
      {"level out the selected words", "correct_loudness"},
      {"smooth out the volume of the selected words", "correct_loudness"},
      {"make a fresh composition named Bonus", "create_composition"},
      {"create a new composition called Radio Edit", "create_composition"},
      {"new version named Radio Edit", "create_composition"},
      {"delete 0:12 until 0:18", "delete_between"},
      {"snip off the last four seconds", "delete_between"},
      {"remove highlighted text", "delete_between"},
      {"cut the first 3 seconds, then remove the ums", "delete_between delete_fillers"},
      {"noise away and delete sentence 3", "set_background_noise_level delete_sentences"},
      {"remove the ums and undo the last two things", "delete_fillers undo undo"},
      {"fillers, stutters and swearing out", "delete_fillers remove_adjacent_repeats delete_profanity"},
      {"turn Bob up 2 dB without touching the music", "set_speaker_gain"},
      {"trim both ends but leave the speaker names alone", "trim_edge_silence"},
      {"could you take the ums out, shorten the long gaps and then give me an mp3?", "delete_fillers shorten_pauses open_export"},
      {"remove the noise not the music", "set_background_noise_level"},
      {"leave everything as it is but take out the ums", "delete_fillers"},
      {"remove the noise in the first sentence and in the last one", "set_background_noise_range set_background_noise_range"},
      {"remove the swearing and the words he says twice", "delete_profanity remove_adjacent_repeats"},
      {"1. remove the ums 2. trim both ends", "delete_fillers trim_edge_silence"},
      {"delete the first 5 seconds and export as mp3", "delete_between open_export"},
      {"delete version Teaser", "delete_composition"},
      {"throw away the Teaser composition", "delete_composition"},
      {"remove the composition called Teaser", "delete_composition"},
      {"take care of the filler words", "delete_fillers"},
      {"remove the um, uh and er sounds", "delete_fillers"},
      {"filler words out", "delete_fillers"},
      {"remove ums, swear words and breaths lightly", "delete_fillers delete_profanity set_breath_reduction"},
      {"drop the ums and the swearing, then bring it to -16 LUFS", "delete_fillers delete_profanity set_master_gain"},
      {"remove the ums, then the swear words, and then shorten the pauses", "delete_fillers delete_profanity shorten_pauses"},
      {"first remove the fillers, after that balance the speakers", "delete_fillers set_auto_level"},
      {"remove ums and shorten pauses", "delete_fillers shorten_pauses"},
      {"fillers out, pauses shorter, and normalise to -16 LUFS", "delete_fillers shorten_pauses set_master_gain"},
      {"delete all occurrences of starter", "delete_phrases"},
      {"take out you know throughout the episode", "delete_fillers"},
      {"every you know must go", "delete_phrases"},
      {"can you take out the rude words please", "delete_profanity"},
      {"make it clean, no swearing", "delete_profanity"},
      {"remove all the cussing", "delete_profanity"},
      {"delete the last three sentences", "delete_sentences"},
      {"cut the sentence where Ann mentions Flower Power", "delete_sentences"},
      {"get rid of the sentence with Flower Power in it", "delete_sentences"},
      {"remove the first sentence and the last sentence", "delete_sentences delete_sentences"},
      {"delete all pauses", "delete_silences"},
      {"remove silences longer than 2 seconds", "delete_silences"},
      {"delete every gap that lasts over 2.5 seconds", "delete_silences"},
      {"delete whatever speaker 3 said", "delete_speaker"},
      {"get Speaker 3 out of the episode", "delete_speaker"},
      {"look for breathing sounds", "detect_breaths"},
      {"how many breaths are there", "detect_breaths"},
      {"scan for breathing", "detect_breaths"},
      {"duplicate the current version as Trailer", "duplicate_composition"},
      {"duplicate this composition", "duplicate_composition"},
      {"copy this composition and call it Night Cut", "duplicate_composition"},
      {"turn 0:05-0:20 into a teaser", "duplicate_composition keep_only"},
      {"show me everything Bob says", "find_speaker"},
      {"find all parts where Ann speaks", "find_speaker"},
      {"list Bob's sentences", "find_speaker"},
      {"who says patience", "find_text"},
      {"have we mentioned Flower Power", "find_text"},
      {"when do they talk about the loaf", "find_text"},
      {"are the effects switched on", "get_editor_state"},
      {"is plosive repair on", "get_editor_state"},
      {"is spatial audio on", "get_editor_state"},
      {"what's the duration of the episode", "get_transcript_stats"},
      {"length of the episode?", "get_transcript_stats"},
      {"how many speakers are there", "get_transcript_stats"},
      {"let me hear the last 10 seconds", "go_to_words"},
      {"play back the selected part", "go_to_words"},
      {"put in a pause of half a second at 0:25", "insert_pause"},
      {"insert some silence at 0:20, about 2 seconds", "insert_pause"},
      {"add a pause here of 1 second", "insert_pause"},
      {"what words are selected", "inspect_range"},
      {"what did I select", "inspect_range"},
      {"discard everything outside 0:10 to 0:30", "keep_only"},
      {"just the selected part please, delete the rest", "keep_only"},
      {"tell me which compositions I have", "list_compositions"},
      {"list the compositions", "list_compositions"},
      {"which versions are there", "list_compositions"},
      {"measure the loudness of the selection", "measure_loudness"},
      {"measure how loud the episode is", "measure_loudness"},
      {"what's the LUFS level", "measure_loudness"},
      {"how long is the part I've highlighted", "measure_segments"},
      {"how long does the first sentence take", "measure_segments"},
      {"how many seconds does the first sentence last", "measure_segments"},
      {"move the sentence about Lisbon to the end", "move_between"},
      {"move the first 5 seconds to the end", "move_between"},
      {"move this to the beginning", "move_between"},
      {"make me an mp3", "open_export"},
      {"export the episode", "open_export"},
      {"export it for YouTube", "open_export"},
      {"how many gaps are over three seconds", "preview_shorten_pauses"},
      {"how many pauses are longer than 2 seconds", "preview_shorten_pauses"},
      {"how many seconds would halving the pauses save me", "preview_shorten_pauses"},
      {"read the selected sentence", "read_transcript"},
      {"read me the transcript", "read_transcript"},
      {"read this out", "read_transcript"},
      {"redo please", "redo"},
      {"redo that edit", "redo"},
      {"redo it", "redo"},
      {"I don't like these changes, discard them", "reject_pending"},
      {"cancel the pending edits", "reject_pending"},
      {"remove the pending edits", "reject_pending"},
      {"remove words I accidentally doubled", "remove_adjacent_repeats"},
      {"remove doubled words like and and", "remove_adjacent_repeats"},
      {"delete the words that are said twice in a row", "remove_adjacent_repeats"},
      {"this composition should be called Night Cut", "rename_composition"},
      {"change the name of this composition to Bonus", "rename_composition"},
      {"rename this composition to Radio Edit", "rename_composition"},
      {"rename speaker 3 to Sam", "rename_speaker"},
      {"label speaker 3 as Sam", "rename_speaker"},
      {"change Speaker 3's name to Sam", "rename_speaker"},
      {"remove the plosive here", "repair_plosives"},
      {"there's a pop on the word patience, repair it", "repair_plosives"},
      {"fix plosives in the selection", "repair_plosives"},
      {"swap starter for culture", "replace_text"},
      {"let the text say culture instead of starter", "replace_text"},
      {"replace starter with culture everywhere", "replace_text"},
      {"change 2019 to 2020 and export it", "replace_text open_export"},
      {"replace 2019 with 2020 using his voice", "replace_with_voice"},
      {"change the spoken word 2019 to 2020 with his voice", "replace_with_voice"},
      {"reduce the gap after sourdough to a second", "resize_pause"},
      {"cut the pause after sourdough", "resize_pause"},
      {"in how many places would Lisbon be replaced by Porto", "resolve_replace"},
      {"how many places change if I replace starter with culture", "resolve_replace"},
      {"how many times would starter be replaced by culture", "resolve_replace"},
      {"put the music on its own track", "separate_background_music"},
      {"take the music apart from the talking", "separate_background_music"},
      {"separate the music", "separate_background_music"},
      {"separate the background noise", "separate_background_noise"},
      {"detach the background noise", "separate_background_noise"},
      {"pull out the background noise as its own layer", "separate_background_noise"},
      {"no auto level please", "set_auto_level"},
      {"all speakers at the same volume please", "set_auto_level"},
      {"make all speakers equally loud", "set_auto_level"},
      {"remove the music", "set_background_music_level"},
      {"no more music", "set_background_music_level"},
      {"set background music to minus 18", "set_background_music_level"},
      {"quieten the hum by 5 dB", "set_background_noise_level"},
      {"reduce the hiss by 8 dB", "set_background_noise_level"},
      {"set the noise to -20 dB", "set_background_noise_level"},
      {"remove the noise and enhance the voices", "set_background_noise_level apply_velmor_auto"},
      {"get rid of the background noise, balance the speakers and enhance the voices", "set_background_noise_level set_auto_level apply_velmor_auto"},
      {"clean up the noise, even out the speakers, export for Spotify", "set_background_noise_level set_auto_level open_export"},
      {"get rid of the noise during this part", "set_background_noise_range"},
      {"turn the noise down by 10 dB under this part", "set_background_noise_range"},
      {"no noise under the selected words please", "set_background_noise_range"},
      {"bring the breaths down by 12 dB", "set_breath_reduction"},
      {"reduce breath sounds slightly", "set_breath_reduction"},
      {"reduce breathing a little", "set_breath_reduction"},
      {"I need minus fourteen LUFS", "set_master_gain"},
      {"master to -16", "set_master_gain"},
      {"get this to -16 LUFS", "set_master_gain"},
      {"resume playback", "set_playback"},
      {"go on playing", "set_playback"},
      {"stop playing", "set_playback"},
      {"play twice as fast", "set_playback_speed"},
      {"play at 0.8", "set_playback_speed"},
      {"play it at half speed", "set_playback_speed"},
      {"set my headphone volume to half", "set_player_volume"},
      {"playback volume 55 percent", "set_player_volume"},
      {"mute playback", "set_player_volume"},
      {"can you repair all the popping p's", "set_plosive_repair"},
      {"start plosive repair", "set_plosive_repair"},
      {"plosive repair off", "set_plosive_repair"},
      {"disable spatial audio", "set_spatial"},
      {"turn on 3D audio", "set_spatial"},
      {"no spatial audio", "set_spatial"},
      {"it was Ann who said this", "set_speaker"},
      {"this is Bob speaking", "set_speaker"},
      {"change the speaker of this part to Bob", "set_speaker"},
      {"set Bob's level to -6 dB", "set_speaker_gain"},
      {"turn Bob up", "set_speaker_gain"},
      {"Ann sounds too soft, bring her up a bit", "set_speaker_gain"},
      {"turn up Ann by 2 dB and then play from the start", "set_speaker_gain go_to_words"},
      {"Bob up 2 dB, Ann down 1 dB", "set_speaker_gain set_speaker_gain"},
      {"exciter 30 percent", "set_velmor"},
      {"switch the effects on", "set_velmor"},
      {"raise the exciter by 10 %", "set_velmor"},
      {"turn off the effects and turn on plosive repair", "set_velmor set_plosive_repair"},
      {"reduce word levelling to 40%", "set_word_levelling_amount"},
      {"word levelling should be 70 percent", "set_word_levelling_amount"},
      {"set the word levelling amount to 30%", "set_word_levelling_amount"},
      {"switch on the correction of word volumes", "set_word_volume_correction"},
      {"deactivate word volume correction", "set_word_volume_correction"},
      {"turn on word volume correction", "set_word_volume_correction"},
      {"squeeze gaps longer than 3 seconds to 1 second", "shorten_pauses"},
      {"make the pauses shorter", "shorten_pauses"},
      {"tighten the pauses", "shorten_pauses"},
      {"shorten the pauses and turn Ann up by 2 dB", "shorten_pauses set_speaker_gain"},
      {"switch over to the draft version", "switch_composition"},
      {"open the Teaser composition", "switch_composition"},
      {"take me to the Teaser", "switch_composition"},
      {"what's the last sentence", "transcript_lines"},
      {"Bob started baking in 2019, right?", "transcript_lines"},
      {"would it change anything else if I replaced \"day\" with \"week\"", "resolve_replace"},
      {"when does the ad start", "transcript_lines"},
      {"what would the running time be if all pauses were half a second", "preview_shorten_pauses"},
      {"what do we say in the first ten seconds", "transcript_lines"},
      {"what was said at 0:20", "transcript_lines"},
      {"restore the breaths here", "treat_breaths"},
      {"make the breaths here quieter", "treat_breaths"},
      {"remove breaths from the selected words", "treat_breaths"},
      {"cut off the quiet bits at both ends", "trim_edge_silence"},
      {"remove the quiet part at the beginning and the end", "trim_edge_silence"},
      {"cut the empty air at the beginning and end", "trim_edge_silence"},
      {"trim both ends, remove profanity and export to Spotify", "trim_edge_silence delete_profanity open_export"},
      {"undo my last action", "undo"},
      {"can you reverse the last edit", "undo"},
      {"undo", "undo"},
      {"undo that and remove the breaths lightly instead", "undo set_breath_reduction"},
      {"undo that and play", "undo set_playback"},
      // Verbs around their object, and in other places
      {"could you clean that hum up", "set_background_noise_level"},
      {"the ums can go", "delete_fillers"},
      {"the first five seconds are rubbish, cut them", "delete_between"},
      {"take the last sentence and move it to the front", "move_between"},
      {"I don't need the ums, remove them", "delete_fillers"},
      {"find \"sourdough\" and replace it with \"rye\"", "find_text replace_text"},
      // In the passive voice
      {"the volume of speaker 3 should be increased by 3 dB", "set_speaker_gain"},
      {"I'd be glad if the swear words were removed", "delete_profanity"},
      {"could the selected passage be moved to the end", "move_between"},
      {"have the last sentence removed and the voices enhanced", "delete_sentences apply_velmor_auto"},
      {"the current version is to be renamed \"Final\"", "rename_composition"},
      {"get rid of what's selected", "delete_between"},
      // Several at once
      {"rename Speaker 3 to Joe and speaker 2 to Robert", "rename_speaker rename_speaker"},
      {"cut the first 15 and the last 10 seconds", "delete_between delete_between"},
      {"delete the first sentence, then the last one", "delete_sentences delete_sentences"},
      // With reasons, and without a mark between two requests
      {"cut \"Buy a scale\" as nobody needs that", "delete_between"},
      {"because my mother listens to this, take out the swearing", "delete_profanity"},
      {"the background noise is really loud can you turn it down by 6 dB", "set_background_noise_level"},
      // Suggestions are asked back.
      {"how about removing the ums?", "ask"},
      {"we could cut the first sentence", "ask"},
      // One thing said twice, and one asked for twice
      {"undo that, take it back", "undo"},
      {"undo undo", "undo undo"},
      {"another version called Summer, a copy of this one", "duplicate_composition"},
      {"a new version please, and call it Summer", "create_composition"},
      // In lists
      {"1. remove the ums\n2. cut the first 10 seconds", "delete_fillers delete_between"},
      {"- remove the ums\n- mute the music", "delete_fillers set_background_music_level"},
      {"take 5 seconds off the end", "delete_between"},
      {"just the ums please, nothing else", "delete_fillers"},
      // In a hurry
      {"pls seperate the musik", "separate_background_music"},
      {"can u delet all the ummmms", "delete_fillers"},
      {"pauses > 2s become 1s", "shorten_pauses"},
      {"set pauses to max. 1 second", "shorten_pauses"},
      {"ctrl+z", "undo"},
      {"undo that, sorry", "undo"},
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
  EXPECT_EQ(target("delete \"I believe we ought to go\"").text, "I believe we ought to go");
  EXPECT_EQ(target("cut the last 1 minute 30 seconds").startMs, -90'000);
  EXPECT_EQ(target("cut the last minute and a half").startMs, -90'000);
  EXPECT_EQ(target("cut 10 to 20 seconds").startMs, 10'000);
  EXPECT_EQ(target("cut from \"a b\" to the end").ends.size(), 2);
  EXPECT_EQ(std::get<Plan>(understand("new composition called Rock and Roll")).steps[0].arguments["name"],
            "Rock and Roll");
}

/// What stands behind a new text or name tells why, when or where, and is no part of it.
TEST(Understanding, EndsNewTextsWhereTheyEnd) {
  const KnownRecording kitchen = {.speakers = {"Ann Lee", "Bob", "Speaker 3"}, .compositions = {"Teaser"}};
  const auto given = [&](const char* request) -> std::string {
    const Understanding understanding = understand(request, kitchen);
    const auto* plan = std::get_if<Plan>(&understanding);
    if (plan == nullptr) return std::holds_alternative<Question>(understanding) ? "ask" : "decline";
    for (const char* name : {"replacement_text", "new_speaker", "name"})
      if (plan->steps[0].arguments.contains(name)) return plan->steps[0].arguments[name];
    return {};
  };
  const std::pair<const char*, const char*> cases[] = {
      {"replace Lisbon by Porto since he actually lives there now", "Porto"},
      {"replace winter with summer as he asked me to", "summer"},
      {"replace winter with summer for now", "summer"},
      {"change starter to mother dough", "mother dough"},
      {"replace winter with summer when he says it twice", "decline"},
      {"replace winter with summer in Bob's part", "summer"},
      {"replace winter with summer in the teaser", "decline"},
      {"replace winter with summer sometimes", "ask"},
      {"replace winter with summer costs money", "ask"},
      {"speaker 3's name is Tom by the way", "Tom"},
      {"call speaker 3 Tom, he's our sound guy", "Tom"},
      {"rename speaker 3 to Tom sometimes", "decline"},
      {"rename this version to Best of Kitchen Radio", "Best of Kitchen Radio"},
      {"speaker 3 is ready", "decline"},
      {"speaker 3 is maria", "ask"},
  };
  for (const auto& [request, expected] : cases) EXPECT_EQ(given(request), expected) << request;
}

/// "Off" and "up" hold for all that follows, and an amount for whom it was given to.
TEST(Understanding, CarriesOnWhatWasSaidBefore) {
  const auto steps = [](const char* request) {
    return std::get<Plan>(understand(request, {.speakers = {"Ann Lee", "Bob"}})).steps;
  };
  for (const Step& step : steps("turn off plosive repair, spatial audio and the effects"))
    EXPECT_EQ(step.arguments["enabled"], false) << step.tool;
  const QList<Step> levels = steps("make Bob 3 decibels louder and Ann 2 quieter");
  EXPECT_EQ(levels[0].change, 3);
  EXPECT_EQ(levels[1].change, -2);
  EXPECT_EQ(steps("lower Ann and Bob by 2 dB")[1].change, -2);
  EXPECT_EQ(steps("turn the background noise all the way down")[0].arguments["gain_db"], -60);
  EXPECT_EQ(steps("Ann down 1 and Bob up 2")[1].change, 2);
}

/// What the recording has decides between readings, and what nobody says is no part of one.
TEST(Understanding, FitsTheRecording) {
  const KnownRecording kitchen = {.speakers = {"Ann Lee", "Bob"}, .compositions = {"Original", "Teaser"}};
  const auto step = [](const char* request, const KnownRecording& recording) {
    return std::get<Plan>(understand(request, recording)).steps.at(0);
  };
  EXPECT_STREQ(step("take Ann out of this altogether", kitchen).tool, "delete_speaker");
  EXPECT_STREQ(step("remove all lines by Bob", kitchen).tool, "delete_speaker");
  EXPECT_EQ(step("keep only Bob", kitchen).speaker, "Bob");
  KnownRecording quiet = kitchen;
  quiet.unsaid = {"monitors", "my monitors up"};
  EXPECT_STREQ(step("turn my monitors up to seventy percent", quiet).tool, "set_player_volume");
  KnownRecording selected = kitchen;
  selected.hasSelection = true;
  EXPECT_EQ(step("replace this with \"No\"", selected).places.at(0).target, Target());
  EXPECT_EQ(step("insert a pause of 1 second at 0:30", kitchen).arguments["duration_ms"], 1000);
  EXPECT_EQ(step("cut thanks for having me please", kitchen).places.at(0).target.text,
            "thanks for having me");
}

/// A slip changes neither what is done nor the new texts, which may be spelled as their author likes.
TEST(Understanding, ReadsMisspelledRequestsAsTheyWereMeant) {
  const KnownRecording kitchen = {.speakers = {"Ann Lee", "Bob"}, .compositions = {"Teaser"}};
  const auto step = [&](const char* request) {
    const Understanding understanding = understand(request, kitchen);
    const auto* const plan = std::get_if<Plan>(&understanding);
    return plan != nullptr ? plan->steps.at(0) : Step{.tool = "none"};
  };
  EXPECT_STREQ(step("pkay this").tool, "go_to_words");
  EXPECT_EQ(step("trun bbo doen").speaker, "bob");
  EXPECT_EQ(step("opne the teasrr").composition, "teaser");
  EXPECT_EQ(step("chagne hello to helo").arguments["replacement_text"], "helo");
  EXPECT_EQ(step("renmae bob to Bobb").arguments["new_speaker"], "Bobb");
}

/// A question's options and its completion are requests themselves.
TEST(Understanding, AsksSoThatEveryAnswerLeadsOn) {
  const auto question = std::get<Question>(understand("undo, then play at 5x speed and stop"));
  EXPECT_EQ(meant(question.options.last().request), "undo set_playback_speed set_playback");
  EXPECT_EQ(meant(QString(question.completion).replace(kBlank, "1.5")),
            "undo set_playback_speed set_playback");
  const auto pause = std::get<Question>(understand("remove the quiet part"));
  EXPECT_EQ(meant(QString(pause.completion).replace(kBlank, "hello")), "resize_pause");
  KnownRecording selected = {.speakers = {"Ann Lee", "Bob"}};
  selected.hasSelection = true;
  for (const char* request :
       {"how about removing the ums?", "replace winter with summer costs money", "change this to Bob",
        "trim this", "speaker 3 is dave", "normalise it", "the starter should be levain", "bring it back"}) {
    const Understanding understanding = understand(request, selected);
    ASSERT_TRUE(std::holds_alternative<Question>(understanding)) << request;
    const Understanding first = understand(std::get<Question>(understanding).options.at(0).request, selected);
    EXPECT_TRUE(std::holds_alternative<Plan>(first)) << request;
  }
}

/// Whoever only asks is told how to have just that done, or nothing.
TEST(Understanding, OffersWhatAQuestionIsAbout) {
  const std::pair<const char*, const char*> cases[] = {
      {"should I cut the first sentence?", "“Cut the first sentence”"},
      {"should I remove the ums", "“Remove the ums”"},
      {"should the first sentence go?", "I changed nothing."},
  };
  for (const auto& [request, offer] : cases) {
    const QString reason = std::get<Refusal>(understand(request)).reason;
    EXPECT_TRUE(reason.endsWith(QString::fromUtf8(offer)) || reason.endsWith(QString::fromUtf8(offer) + u'.'))
        << reason.toStdString();
  }
}

TEST(Understanding, EndsSoonWhateverIsWritten) {
  for (const char* part : {"from the to ", "remove the ums and ", "every the first word ", "\"", "'",
                           "0:", "- ", "to ", "\xF0\x9F\x98\x80 "})
    EXPECT_NE(meant(QString::fromUtf8(part).repeated(2000 / int(qstrlen(part)))), "") << part;
  // Marks where words are expected, and words that end where more is expected
  for (const char* odd : {"ah", R"(Power" not "Flower it's Power" "Flour)"}) EXPECT_EQ(meant(odd), "decline");
  for (const char* odd : {"no no no. put it back",  // A phrase ends behind the first mark.
                          R"(remove the ums no " ")", R"(change " ")"})
    EXPECT_NE(meant(odd), "") << odd;
  EXPECT_EQ(meant(QString(2001, u'a')), "decline");
  EXPECT_EQ(meant({}), "decline");
}

}  // namespace
