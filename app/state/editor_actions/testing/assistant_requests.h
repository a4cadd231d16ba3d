// What people type and say to the assistant, with what must come of it.
#pragma once

// A table with one request per line and tabs between the columns. An empty "given" still needs its
// tab, while an empty last column may be left out. `gain_db` is the level to end at and not the
// change: Bob starts at -2, so "up 3 dB" expects 1 and "drop him by 2 dB" expects -4. `length` is
// counted against the whole 68 seconds: keeping the three words "Buy a scale" leaves 1.5 s, hence
// -66.5. Changing the recording in the heading therefore shifts many expected numbers. A closing
// bracket directly followed by a quotation mark would end the raw string.
inline constexpr char kAssistantRequests[] = R"(
# The recording. A word lasts 0.5 s; [n] is a pause of n seconds.
#> Ann Lee: [2] Welcome to Kitchen Radio. Um, today we talk about sourdough. [2.5] My guest is a baker from Lisbon. [0.5]
#> Bob: Thanks for having me. I I started baking in 2019, you know, during a long winter. [3] The first loaf was a damn brick. [0.5]
#> Ann Lee: Before we go on, this episode is sponsored by Flower Power. Use the code crumb at checkout. [0.5]
#> Speaker 3: Sorry, the microphone slipped. [0.5]
#> Bob: Uh, the secret is patience. You feed the starter twice a day, you know, and and you wait. [1.5] Basically the starter does the work. [0.5]
#> Ann Lee: What is your best tip for beginners? [0.5]
#> Bob: Buy a scale. Weigh everything. [0.5]
#> Ann Lee: That is all for today. Thanks for listening. [3]
# Compositions: Original (0), Draft (1, open), Teaser (2). Bob's gain is -2 dB, every other level 0; player volume 80.
# given: "selection" = Speaker 3's sentence is selected; "pending" = edits wait; "answer=X" = a question comes, and X is chosen; "after=X // Y" = X and Y were asked for just before.
# expected: the tools (+ joins, | separates what is equally right), and no other edit; reads may be added. "ask", "decline": before any edit. "cut": in any way.
# arguments: key=value in a call; target=words inside the span sent; gone=exactly these words
# are staged for deletion (a...b: from a to b); length=seconds gained or lost; says=words in the reply; reads=words
# in the text afterwards. " / " separates texts that are equally right, and >0 is any number above 0.
request	given	expected	arguments
Remove filler words		delete_fillers	
can you get rid of the ums and uhs please		delete_fillers	
Right, radio time. Open the Teaser.		switch_composition	
Remove bad or offensive words		delete_profanity	
Smooth out speech mistakes		remove_adjacent_repeats	
Trim the beginning and end		trim_edge_silence	
shorten pauses longer than two seconds to half a second		shorten_pauses	longer_than_ms=2000; target_duration_ms=500
How much time would I save if I halved every pause over 1s?		get_transcript_stats	says=pauses
delete all silences over 2.8 seconds		delete_silences	gone=
Add a 2 second pause after "checkout"		insert_pause	length=+2
make the pause after long winter one second		resize_pause	length=-2
After "winter" nobody speaks for three seconds, and half of that would do.		ask|decline	
Cut from "Before we go on" to "at checkout"		delete_between	gone=before we go on...at checkout
nothing after "Weigh everything", please		ask	
discard the rest after the question		delete_between	gone=buy a scale...thanks for listening
cut what follows	selection	delete_between	gone=uh the secret is...thanks for listening
cut Bob off after "twice a day"		ask	
cut Tom off after "twice a day"		ask	
have the show kick off with "My guest is a baker"		delete_between|move_between	
start the show with the brick sentence		move_between	gone=the first loaf was a damn brick
I'd like the episode to open with "The secret is patience"		ask|move_between	
open the show with "a damn brick"		move_between	gone=the first loaf was a damn brick
nothing but the ad should be cut		delete_sentences	gone=before we go on...crumb at checkout
The advertisement has no place in a classroom, so please leave it out.		delete_sentences	gone=before we go on...crumb at checkout
The sentence about the microphone is not meant for the class and should disappear.		delete_sentences	gone=sorry the microphone slipped
Nothing that follows "Weigh everything" is needed.		delete_between	gone=that is all for today thanks for listening
What comes before Bob's first words can safely be dropped.		delete_between	gone=welcome to kitchen...baker from lisbon
0:28 to 0:37 bye		delete_between	gone=before we go on...crumb at checkout
I wish it ended with "Weigh everything"		delete_between	gone=that is all for today thanks for listening
take Ann's part after "a damn brick" out		ask	
chuck the Flower Power pitch		delete_sentences	gone=before we go on...crumb at checkout
take out "the starter"	answer=All	delete_between+delete_between	gone=the starter the starter
drop the first 10 seconds		delete_between	length=-10
kick out the line with the scale, then discard those changes		ask|decline	
cut this	selection	delete_between|delete_sentences	gone=sorry the microphone slipped
Delete the sentence with Lisbon in it		delete_sentences	gone=my guest...from lisbon
delete the first and the last sentence		delete_sentences+delete_sentences	gone=welcome to kitchen radio thanks for listening
delete everything Bob says except "buy a scale, weigh everything"		ask|decline	
Cut the silence at the start to half a second, but leave the end as it is		ask|decline	
Thanks, much better without it.	after=delete the ad	ask|decline	
we can't air the swearing, cut it		delete_profanity	
remove the swear word but leave the brick in		ask|decline	
cut Bob's first sentence but nothing after it		delete_sentences	gone=thanks for having me
remove "at checkout" and change nothing else		delete_between	gone=at checkout
which year did Bob start baking? Also, turn up Ann only		ask	
turn off plosive repair. Also, go to the start		ask|decline	
the line I selected belongs to Bob, leave all the other names	selection	set_speaker	
take out everything Ann says except the question about the best tip		ask|decline	
10 % less player volume		set_player_volume	level_percent=70
turn my volume down by 10 %, then by 5 % more		ask|set_player_volume+set_player_volume	
turn Ann up by 2 dB, then by 1 dB more		set_speaker_gain	
change starter to culture all through the show		replace_text	gone=starter starter
change it to oops	selection	replace_text	replacement_text=oops
did Bob mention Lisbon		find_text	says=that speaker doesn't
drop all but Ann		delete_speaker+delete_speaker	gone=thanks for having me...scale weigh everything
cut 5 seconds at 0:20		ask	
cut the two seconds before Lisbon		ask|decline	
make the two seconds after winter louder		ask	
delete everything after the first minute		delete_between	gone=everything that is all for today thanks for listening
PS: delete the last sentence		delete_sentences	gone=thanks for listening
I heard you can remove ums. Can you do it here?		delete_fillers	gone=um
Rename speaker 3 to Jo and send her a message that she's in the show		ask|decline	
Not so fast, I haven't listened to it.	pending	ask|decline	
yeah, right	pending	ask|decline	
turn Ann up by 2 dB and Bob by 3 dB		set_speaker_gain+set_speaker_gain	gain_db=2; gain_db=1
Ann may be two decibels softer and Bob two decibels stronger.		ask	
The humming wants softening.		set_background_noise_level	
Ann's voice could bear a little more volume.		set_speaker_gain	
"Baking with Bob" would be a fitting name for this version.		rename_composition	
this part a bit louder	selection	correct_loudness	
What Speaker 3 says is not meant for the public.		delete_speaker	gone=sorry the microphone slipped
seventy per cent of the listening volume is ample		set_player_volume	
my ears, player to 40		set_player_volume	level_percent=40
bob swears once, lose that word		delete_phrases	gone=damn
Would somebody kindly take out the sentence about the microphone?		delete_sentences	gone=sorry the microphone slipped
I wonder whether Ann might be brought up a little.		set_speaker_gain	
take out every "you know" apart from the first one		ask|decline	
every "you know" except the first one can go		ask|decline	
only leave the first "you know" in		ask|decline	
The "you know" after "twice a day" can stay, the other one can go		ask|decline	
Right after "Kitchen Radio" there's an um. Lose it.		ask|decline	
Does Ann ever say um? If she does, cut it		delete_phrases	gone=um
get Bob to stop saying you know		delete_phrases	gone=you know you know
Bob's crutch word is "you know", lose it		delete_phrases	gone=you know you know
delete the first um and the last you know		delete_between+delete_between	gone=um you know
I'd like the brick line without the damn		ask|decline	
delete the last two words of the first sentence		delete_between	gone=kitchen radio
drop the first word here	selection	ask	
drop every "you know" but the last		ask|decline	
take out the first you know, not the second, and the word basically		ask	
go to the first "today" and cut it		ask|decline	
those "you know"s drive me crazy, out with them		delete_fillers	gone=you know you know
I'd prefer the phrase "you know" not to appear at all.		delete_phrases	gone=you know you know
There is an "um" in the first ten seconds that I could do without.		ask|decline	
strike "uh" and "basically" from what Bob says		ask|decline|delete_phrases+delete_between	
hesitations first then squeeze the gaps		ask	
remove all instances of um in Ann's part		delete_phrases	gone=um
remove the following words: um, uh, basically		ask	
remove one "today"		ask	
get the fillers out, boss is waiting		delete_fillers	
Between 0:45 and 0:50 he says a word twice, fix that		ask	
cut every word Ann says twice		ask|decline	
from "Sorry" on, remove the fillers		ask|decline	
Everything up to the sponsor: no ums, please		ask|decline	
"Basically" adds nothing, out with it		delete_between	gone=basically
There's one "I" too many before "started baking"		ask	
Dedupe "I I" and "and and"		ask|remove_adjacent_repeats	gone=i and
de-um the interview and sort out the stutters too		delete_fillers+remove_adjacent_repeats	gone=um i and
clean up Bob's language		delete_phrases	gone=damn
Speaker 3 is called Tom, and cut his "sorry"		rename_speaker+delete_between	gone=sorry
2019 should say 2018 and leave the speed as it is		replace_text	gone=2019
make Bob louder but not over 0 dB		ask	
every time Ann comes on, I wince at the volume		set_speaker_gain	
make him louder	answer=Bob	set_speaker_gain	gain_db=1
give Bob another dB and a half		set_speaker_gain	gain_db=-0.5
roll some bass off		ask|decline	
Ann's at -2, bring her up to 1 dB		set_speaker_gain	gain_db=1
drop the exciter to 10 %		set_velmor	exciter=0.1
"Weigh everything" is hot, pull it back 3 dB		ask|decline	
a bit more air on the top end		set_velmor	
knock a decibel and a half off Bob		set_speaker_gain	
could Bob speak up a little, without Ann changing as well?		set_speaker_gain	
lift the whole episode 2 dB, the balance between them is good as it is		set_master_gain	
the entire recording blasts at you; take 4 dB off		set_master_gain	
popping p's gone, ad break softer		ask	
make everything 2 dB louder, but Ann stays as she is		ask|decline	
a second of silence after "brick", two seconds after "checkout"		ask	
half a second of silence on either side of "winter"		ask|decline	
remove both sentences about the sponsor		delete_sentences	gone=before we go on...crumb at checkout
delete the part where he talks about patience		delete_sentences	gone=uh the secret is patience
cut from today to Lisbon		delete_between	gone=today we talk...from lisbon
delete Bob's second answer		delete_sentences	gone=uh the secret...does the work
delete Bob's second turn		delete_sentences	gone=uh the secret...does the work
Cut Ann's last turn completely	answer=Delete “That is all	delete_sentences	gone=that is all for today thanks for listening
remove Ann's opening	answer=Delete “Welcome	delete_sentences	gone=welcome to kitchen...baker from lisbon
How long is this?	selection	measure_segments	says=2 seconds
cut a bit off the end		ask|decline	
delete Bob's last two sentences, but keep his last sentence		ask|decline	
delete everything Bob says except his tip for beginners		ask|decline	
the ad has to go, but leave her "Before we go on" in		ask|decline	
and the sentence right before it too, but not the one after	after=delete the sentence "Sorry, the microphone slipped"	ask|decline	
Ann is too quiet in the ad, make her louder there		correct_loudness	
Bob hesitates a lot; get those waits down to 0.7		ask|decline	
our baker hesitates a lot, get those waits down to 0.7		shorten_pauses	
put the last sentence first and the first one last		ask|decline	
keep "Buy a scale" and throw out the rest		keep_only	length=-66.5
take out "for today" at the end		delete_between	gone=for today
take out the bit where I swear. The rest of the sentence can stay		delete_profanity	
first two sentences stay, all the others go		keep_only	gone=my guest is a...thanks for listening
move the last sentence somewhere else		ask|decline	
keep only Ann's question and Bob's answer to it		ask	
slow sentence 2 and the last two sentences down to half speed		ask|decline	
swap the sentence at 0:35 and "Weigh everything"		ask|decline	
move the last sentence to the front and play it		move_between+set_playback	gone=thanks for listening
lift the ad and put it at the end		move_between	gone=before we go on...crumb at checkout
cut the ad and drop it in at the end		move_between	gone=before we go on...crumb at checkout
the last sentence is too fast, make it 90%		change_speed	gone=thanks for listening
and the next one?	after=read me the first sentence	ask|decline	
make a highlight from "You feed" to "does the work" and call it Starter tip		ask|decline	
the first sentence can go and so can the last one		ask	
Bob is too loud, reduce the breaths		set_speaker_gain+set_breath_reduction	gain_db=-5
Speaker 3 is called Marco, and turn Bob up 2 dB		rename_speaker+set_speaker_gain	new_speaker=Marco; gain_db=0
Speaker 3 is called Tom, and his sentence belongs at the end		ask|rename_speaker+move_between	
remove the ums turn Ann up 2 dB		ask|decline	
2019 should say 2018 and also an mp3 please		replace_text+open_export	
delete the first sentence, no wait, the last one		ask	
can you delete the first sentence, ah no, I need that one, the second		ask	
remove the ums and the swear words, but only in the first 10 seconds		ask|decline	
take out every "you know"		delete_phrases	gone=you know you know
delete every "you know" before "a long winter"		ask	
take out the second "and" in "and and"		ask|decline	
he says and and you wait, one and is enough		remove_adjacent_repeats	gone=and
some words are said twice in a row, delete one of them		remove_adjacent_repeats	gone=i and
all filler words except Bob's		delete_phrases+delete_phrases	gone=um
there's an uh before the secret, take it out		delete_between	gone=uh
ums out, uhs out, you knows stay		delete_fillers	gone=um uh
cut Bob's "you know"s and the double words		delete_phrases+remove_adjacent_repeats	gone=i you know you know and
if there's any swearing take it out, otherwise leave it as it is		ask|decline	
remove everything speaker three says		delete_speaker	gone=sorry the microphone slipped
kick Bob off this show		delete_speaker	gone=thanks for having me...scale weigh everything
throw this speaker out	selection	ask	
take the stranger out, please		ask	
what he says at 0:38 needs to vanish		delete_sentences	gone=sorry the microphone slipped
I want Ann and Bob to be heard and nobody else		ask|decline|delete_speaker	
Keep only 0:30 to 1:00		keep_only	length=-38
keep the last sentence and nothing else		keep_only	length=-66.5
I only want to keep what Bob says, no Ann		ask	
only Ann and Bob should be in the episode		delete_speaker	gone=sorry the microphone slipped
just the question, nothing else		keep_only	gone=welcome to kitchen radio...thanks for listening
Create a short highlight	selection	ask|decline	
Move "Buy a scale" to just before "What is your best tip"		move_between	length=0
speed up the selected part by 20%	selection	change_speed	length=-0.33
Change "Flower Power" to "Flour Power"		replace_text	target_text=Flower Power; replacement_text=Flour Power
re-voice 2019 as 2020		replace_with_voice|replace_in_context	target_text=2019; replacement_text=2020
make the second "starter" say "culture" in his voice		ask	
Speaker 3 is called Sam		rename_speaker	new_speaker=Sam
this bit is actually Bob talking	selection	set_speaker	speaker_name=11111111-0000-4000-8000-000000000002; target=microphone slipped
where do we mention the starter		find_text	says=starter
When does Bob speak?		find_speaker	
read me the first 15 seconds		read_transcript|transcript_lines	says=sourdough
What is said at 0:45?		transcript_lines|read_transcript|inspect_range	says=starter
how many words are there		get_transcript_stats	says=105
What's in the selection?	selection	transcript_lines	says=microphone
how long is the part from the secret to the work		ask|decline	
How loud is the episode?		measure_loudness	says=LUFS
bring it to -14 LUFS		measure_loudness+set_master_gain	target_lufs=-14
how many places would change if I replaced starter with culture		ask|decline	
fix the loudness of this part	selection	correct_loudness	
some words here are louder than others, even them out	selection	correct_loudness	
fix the p-pop on "patience"		ask|decline	
Turn plosive repair on		set_plosive_repair	enabled=true
switch off word volume correction		ask|decline	
set word levelling to sixty percent		set_word_levelling_amount	percent=60
Even out the speakers		set_auto_level	enabled=true
Bob is too quiet, turn him up 3 dB		get_editor_state+set_speaker_gain	gain_db=1
set the master to minus two db		set_master_gain	gain_db=-2
Separate the music, then set it to -12 dB		ask	
put the background noise on its own layer		separate_background_noise	
lower the background noise by 10 dB		set_background_noise_level	gain_db=-10
mute the noise under the selection	selection	ask|decline	
find the breaths		detect_breaths	
Reduce breaths, but only lightly		set_breath_reduction	
remove the breaths in here	selection	treat_breaths	action=remove; target=microphone
exciter at 40%		set_velmor	exciter=0.4
enhance the voices automatically		apply_velmor_auto	
turn on spatial audio with full spread		set_spatial	enabled=true
play from where he says the secret is patience		go_to_words	play=true; target=secret
pause		set_playback	action=pause
play at one and a half speed		set_playback_speed|set_playback_speed+set_playback	speed=1.5
Player volume 50%		set_player_volume	level_percent=50
looks good, apply them and export an mp3 for Spotify	pending	accept_pending+open_export	
discard those changes	pending	reject_pending	
undo that		undo	
Redo		redo	
what versions do I have		list_compositions|get_editor_state	says=Teaser
go back to the original		switch_composition	commit_id=0
new composition called Final Cut		create_composition	name=Final Cut
Rename this version to "Rock and Roll"		rename_composition	name=Rock and Roll
delete the Teaser composition	answer=Delete	delete_composition	commit_id=2
I'd like to give feedback		ask_for_feedback	
delete "starter"		ask	
cut this		ask	
make it louder		set_master_gain	
remove what Carl says		ask|decline	
don't remove the filler words		ask|decline	
remove the ums except in the intro		ask|decline	
Remove off-topic parts		ask|decline	
remove the ums and translate it to Spanish		ask|decline	
play at 5x speed		ask|decline	
replace starter with culture everywhere		replace_text	target_text=starter; replacement_text=culture
replace this with "Excuse me"	selection	replace_text	target_text=Sorry, the microphone slipped.; replacement_text=Excuse me
replace the starter with levain		replace_text	
cut the first loaf was a damn brick		delete_between	gone=the first loaf was a damn brick
kick out the line with the scale		delete_sentences	gone=buy a scale
change 2019 to 2020 and export it		replace_text+open_export	replacement_text=2020
insert a pause of 1 second at 0:30		insert_pause	length=+1
make a 30 second highlight		decline	
turn my monitors up to seventy percent		set_player_volume	level_percent=70
lower the player volume by 10 %		get_editor_state+set_player_volume	level_percent=70
Bob's a little loud, drop him by 2 dB		get_editor_state+set_speaker_gain	gain_db=-4
raise the exciter by 10 %		get_editor_state+set_velmor	exciter=0.1
move the last sentence before the first		move_between	
keep only Bob		delete_speaker+delete_speaker	
only keep the opening twenty seconds		keep_only	length=-48
delete everything after "Weigh everything"		delete_between	gone=that is all for today thanks for listening
take Ann out of this altogether		delete_speaker	gone=welcome to kitchen radio...thanks for listening
what's the total length		get_transcript_stats	says=1:08
how loud is it in LUFS		measure_loudness	says=LUFS
does anybody mention Lisbon		find_text	says=Lisbon
which speaker speaks the least		get_transcript_stats	says=Speaker 3
who's the loudest of us		ask|decline	
how many gaps are over two seconds		get_transcript_stats	says=pauses
remove the ums as discussed with the bishop's office		delete_fillers	gone=um
Ladies and gentlemen, cut the last sentence. Sorry, my cat is sitting on the keyboard		delete_between|delete_sentences	gone=thanks for listening
yo cut the swearing my mom listens to this		delete_profanity	
don't export yet, just make the pauses over a second 0.7		shorten_pauses	
Ann down 2, ok?		set_speaker_gain	gain_db=-2
breaths light, it's for my boss	selection	ask|decline|set_breath_reduction	
was it Ann who said "buy a scale"?		ask|decline	
who's speaking one minute in?		ask	
Ann's speaking time?		ask|decline	
how much time could we get out of the pauses		decline	
how long's the gap after sourdough? I want to put a jingle there		ask|decline	
whoops, take that back		undo	
let VELMOR do its thing automatically		apply_velmor_auto	
play this part at 90 % speed	selection	ask|decline	
even out how loud everybody is		set_auto_level	
one of us is loud and the other isn't, sort that out		set_auto_level	
I keep reaching for the volume knob whenever the other person talks		set_auto_level	
prepare a file for Spotify		open_export	
is plosive repair on		get_editor_state	says=Plosive repair: off
everybody else down 2	after=crank bob to +4	ask	
Please remove the first three seconds, there's just noise		delete_between	length=-3
I hear one on the left and one on the right, stop that		set_spatial	
turn all effects off but keep noise reduction		ask|decline	
turn both Ann and Bob down by 1 dB		set_speaker_gain+set_speaker_gain	gain_db=-1; gain_db=-3
the first five seconds are rubbish, cut them		delete_between	length=-5
take the last sentence and move it to the front		move_between	length=0
turn off plosive repair, spatial audio and the effects		ask|decline	
shorten pauses over 2 seconds to 0.5		shorten_pauses	longer_than_ms=2000; target_duration_ms=500
cap every gap at 700 ms		shorten_pauses	longer_than_ms=700; target_duration_ms=700
nobody should be silent for more than 1.4 seconds		shorten_pauses	
whenever nobody talks for over 2 seconds, make it one second		shorten_pauses	
there are pauses over 2.8 seconds. Shorten them		shorten_pauses	longer_than_ms=2800
cut out the long bits where no one's talking		delete_silences	
from the ad onwards, keep the breaks below one second		ask|decline	
find "Lisbon" and delete the sentence it's in		delete_sentences	gone=my guest is a baker from lisbon
some words are louder than others, even them out	selection	correct_loudness	target=microphone
somebody coughs between 0:10 and 0:12. Remove that		delete_between	gone=guest is a baker
there's a fridge humming the whole time, please remove		set_background_noise_level	
the second sentence should be deleted and Bob muted		delete_sentences+set_speaker_gain	gone=um today we talk about sourdough; gain_db=-60
remove what Ann says and what speaker 3 says		ask|decline	
Bob -3 dB		ask	
set Bob at -3 dB		set_speaker_gain	gain_db=-3
Bob +3 dB		get_editor_state+set_speaker_gain	gain_db=1
cut the silence at the end		trim_edge_silence	edge=end; length=-2.75
trim the dead air before the first word		resize_pause|trim_edge_silence	gone=
there is too much silence at both ends. Cut it		trim_edge_silence	length=-4.5
the recording should start right away		trim_edge_silence	
delete everything between "Before we go on" and "at checkout"		delete_between	gone=this episode is...code crumb
keep only what's between "Buy a scale" and "Weigh everything"		decline	
delete the sentence where Bob says patience		delete_sentences	gone=uh the secret is patience
delete the sentence where Ann says patience		decline	says=doesn't say
slow down Bob in the ad		ask	
speed Ann up in Bob's first sentence		ask	
remove Bob's breaths in the ad		ask|decline	
slow Ann down in the first 20 seconds		ask	
spread the speakers in the ad		ask	
delete the word banana		decline	says=isn't said
turn Ann up by 3 dB and delete banana	answer=Turn	ask|decline|set_speaker_gain	
how do I delete the last sentence?		ask	
how much time does it run in total		get_transcript_stats	
play the part where Bob mentions the scale		go_to_words	
cut "Buy a scale" as nobody needs that		delete_between	gone=buy a scale
replace Lisbon by Porto since he lives there now		replace_with_voice	
Delet the frist sentence		delete_sentences	gone=welcome to kitchen radio
shorten the gap after "you wait" to 300 milliseconds		resize_pause	length=-1.2
take 5 seconds off the end		delete_between	length=-5
shorten the pauses between 0:20 and 0:25		shorten_pauses	
duplicate the draft and call it Sermon Short		duplicate_composition	name=Sermon Short
I'd like the episode to end after "That is all for today"		delete_between	gone=thanks for listening
delete the ums but leave the you knows, that's how he talks		ask	
make the pauses shorter but not under 1 second		ask	
call Speaker 3 Marco, and turn him down 3		rename_speaker+set_speaker_gain	new_speaker=Marco; gain_db=-3
make it minus 16 LUFS		measure_loudness+set_master_gain	target_lufs=-16
master to -16		measure_loudness+set_master_gain	target_lufs=-16
another version called Summer, a copy of this one		duplicate_composition	
how about removing the ums?		delete_fillers	gone=um
delete the baking		ask|decline	
change this to Bob	selection	ask	
remove the ums, the noise is ok		delete_fillers|ask	
Bob +1, Ann -1		get_editor_state+set_speaker_gain+set_speaker_gain	gain_db=-1
reduce the master by 0.5 dB		get_editor_state+set_master_gain	gain_db=-0.5
remove the first and the last five seconds		delete_between+delete_between	gone=welcome to kitchen radio um today today thanks for listening
delete the ums in the first 30 seconds and the uhs after that		ask|decline	
remove the fillers and the swearing, but only in the first 25 seconds		ask|decline	
remove the double words in the first minute and shorten the pauses	answer=Yes	remove_adjacent_repeats+shorten_pauses	gone=i and
export as mp3 and then as wav, both without Speaker 3		ask|decline	
delete everything Bob says after 0:55		delete_speaker	gone=buy a scale weigh everything
turn Bob up 3 dB and Ann down 2		set_speaker_gain+set_speaker_gain	gain_db=1; says=Bob
turn Ann down 2 and Bob up 3 dB		set_speaker_gain+set_speaker_gain	gain_db=-2; says=Ann Lee
take out the fillers, Ann's only		delete_phrases	gone=um
everyone except me 2 dB up, I'm Bob		ask	
everyone 2 dB louder except Bob and Speaker 3		ask|decline|set_speaker_gain	
Turn everyone up by 2 dB, Ann excluded.		ask|decline|set_speaker_gain+set_speaker_gain	
give Ann and Bob 2 dB more but take 1 from speaker 3		ask|decline	
Export it as mp3. Without Speaker 3.		ask|decline	
keep only Ann and Bob		delete_speaker	gone=sorry the microphone slipped
remove the fillers, but not Ann's and not Speaker 3's		delete_phrases	gone=you know uh you know
take the first and the last sentence out		delete_sentences+delete_sentences	gone=welcome to kitchen radio thanks for listening
delete everything before this	selection	delete_between	gone=welcome...checkout
cut 3 seconds from each end		ask	
master 1 dB quieter, leave bob and ann where they are		set_master_gain	
cut the cough at 0:20		ask|decline	
tighten up the gaps, nothing longer than a second		shorten_pauses	target_duration_ms=1000
shorten every pause by 30%		shorten_pauses	longer_than_ms=0; shorten_by_percent=30
halve the pause before "The first loaf"		resize_pause	length=-1.5
rename draft -> rough cut		rename_composition	name=rough cut
rename Teaser to Trailer		switch_composition+rename_composition	name=Trailer
remove Bob's filler words		delete_phrases	gone=you know uh you know
get rid of the ums in the first 10 seconds		delete_phrases	gone=um
take out the ums but leave the "you know"s		delete_fillers	gone=um
remove "you know", but only the first one		ask|decline	
shorten the pauses except the one after "long winter"		ask|decline	
cut the silences, but not at the end		ask	
swap the last two sentences		ask|decline	
create a new version		ask	
delete everyone except Bob		delete_speaker+delete_speaker	
everything should end after "weigh everything"		delete_between	gone=that is all for today thanks for listening
delete everything after one minute		delete_between	
give Speaker 3 the name Tom		rename_speaker	
swap the names of Ann and Bob		ask|decline	
make what Bob says louder		set_speaker_gain	
make Bob twice as fast		ask	
play twice as fast		set_playback_speed	speed=2
again	after=turn Bob up by 2 dB	set_speaker_gain	gain_db=2
a bit more	after=shorten the pauses	undo+shorten_pauses	
delete Ann's last sentence		delete_sentences	gone=thanks for listening
delete the sentence after "Buy a scale"		delete_sentences	gone=weigh everything
delete "starter"	answer=All of them	delete_between+delete_between	gone=starter starter
take out the part where the microphone slips	answer=0:38	delete_sentences	gone=sorry the microphone slipped
the episode should start with "Today we talk"		delete_between	length=-4.5
delete the first 5 seconds and the last 3		ask|decline	
speaker 3 is Bob too		rename_speaker	
is there any swearing in it		ask|decline	
where's the longest silence		ask	
how long is the pause before "The first loaf"		ask|decline	
who is speaker 3		ask|decline	
how long is this		get_transcript_stats	says=1:08
the same for Ann please	after=Make Bob 2 dB quieter	set_speaker_gain	gain_db=-2
no i mean make him say it too	after=change 2019 to 2018	ask|decline	
no, I meant Ann	after=Make Bob 3 dB louder	undo+set_speaker_gain	gain_db=3
still too long, make them 0.3	after=shorten the pauses	undo+shorten_pauses	
oh no, put that back	after=delete "Basically"	undo	gone=
what did you just do	after=delete "Basically"	decline	says=Deleted
Pauses over 2 s down to 0.8, but the words must all stay		ask	
tighten the gaps but leave anything under a second alone		ask	
Bob feeds it three times a day, not twice, can you correct that in the text		replace_text	gone=twice; replacement_text=three times
that was fun, not work		ask|decline	
he said 2019 but it was 2018, can you make him say 2018		replace_with_voice	
can Bob say 2018 instead of 2019? In his own voice, not just the text		replace_with_voice	
replace "damn" with "hard" and have it sound like Bob		replace_with_voice	
replace winter with summer, audio as well		replace_with_voice	target_text=winter; replacement_text=summer
I want to hear "bread" instead of "loaf"		replace_with_voice	
change winter to summer, the audio is already right		replace_text	replacement_text=summer
make Carl say hello instead of thanks		ask
call Ann Host and Bob Guest		rename_speaker+rename_speaker	
change Lisbon to Porto and crumb to crust		replace_text+replace_text	target_text=Lisbon; target_text=crumb
fix 2019, it was 2018		replace_text	gone=2019
change listening to watching in the last sentence		ask	
replace "today" with "now" in the first minute		replace_text	gone=today
replace today with now after the ad		ask|decline	
replace "today" with "now" at the end		ask	
replace "starter" with "levain", but only where Bob speaks		ask|decline	
change Bob's second "starter" to "levain"		ask|decline	
"today" sounds odd in the last 20 seconds, change it to "now"		ask|decline	
replace that with Porto	after=does anybody mention Lisbon	ask|decline	
"patience" can't be right, he's saying "persistence"		replace_text	gone=patience
look for Lisbon and put Porto there		replace_text	gone=lisbon
Slip the word "digital" in before "scale", in speech as well		ask|decline	
Kitchen Radio is missing its hyphen: Kitchen-Radio		ask|decline	
"Buy a scale" deserves an exclamation mark		ask	
AI voice: winter to summer please		replace_with_voice	
write d**n instead of damn		replace_text	gone=damn
would changing "starter" to "culture" touch more than one place?		ask|decline	
the text is wrong here	selection	ask
have Ann say "stone" instead of "brick"		decline	says=doesn't say
he told me afterwards it was 2018, could you correct the text		ask|decline	
it's Flour Power with a U, like the stuff you bake with, please fix the spelling		ask|decline	
the promo code has to be in capitals, CRUMB		ask|decline	
change lisbon to porto		replace_text	replacement_text=Porto
bobs full name is Bob Ferreira can you change that on his label		rename_speaker	
the label says Speaker 3 but her name is Sofie		rename_speaker	
Give the nameless one a name: Tom		ask	
Who's Speaker 3? That's our technician Eva.		rename_speaker	
Put "Dr." before Ann Lee's name		ask|decline	
display Bob as "Guest 1"		rename_speaker	
just show Ann, without the surname		ask	
it was not Bob who said "Buy a scale", it was Ann		set_speaker	
he should say "Sorry about that noise"	selection	replace_with_voice	
Put new words into her mouth: "My guest is a miller from Lisbon"		ask|decline	
"Buy a scale" was Ann's sentence, not Bob's		set_speaker	
You mixed up the voices at "The first loaf was a damn brick", Ann made that joke		set_speaker	
There's no third speaker; it's Ann Lee apologising		ask|decline	
the person saying "Buy a scale" is Ann		set_speaker	
The last line isn't Ann's but Bob's		ask	
Bob doesn't say "Basically the starter does the work", Ann does		set_speaker	
Ann got married, she's Ann Walker now		rename_speaker	
Wrong name! The guest is Rob, not Bob		ask	
no wait, Speaker 3 was fine	after=call speaker 3 Lukas	rename_speaker	
Hmm, the old name was better	after=call Bob Robert	rename_speaker	
sorry, Vera Miller	after=call speaker 3 Vera	ask	
set Ann Lee's name to A. Lee		rename_speaker	new_speaker=A. Lee
the selected sentence comes from Bob	selection	set_speaker	
swearing isn't allowed on the radio, remove it		delete_profanity	
the secret is patience - thats ann	selection	set_speaker	
the name Ann Lee is wrong, it's just Ann	selection	rename_speaker	
this is Ann, delete it	selection	delete_between	gone=sorry the microphone slipped
change the name Ann to Ann Marie		rename_speaker	new_speaker=Ann Marie
rename speaker 3 to Carol & Dan_x		rename_speaker	new_speaker=Carol & Dan_x
Ann's name is spelled Anne		rename_speaker	new_speaker=Anne
the name Ann Lee is wrong she spells it Anne Leigh		rename_speaker	
thats Tom talking	selection	ask	
who said this?	selection	ask|decline	
what year did he start baking		ask	
change them all to levain	after=how many times does starter come up	ask|decline	
how many seconds does Ann speak in total		get_transcript_stats	says=24.5
remove fillers but only Ann's		delete_phrases	gone=um
remove ums		delete_fillers	gone=um
take out his you knows, they drive me mad		ask	
remove the ums and uhs, but leave Bob's		delete_phrases+delete_phrases	gone=um
take out the "uh" and the doubled "and"		delete_phrases+remove_adjacent_repeats	gone=uh and
that's not speaker 3, that's Bob	selection	set_speaker	
Ann is talking, not Bob	selection	set_speaker	
undo that	after=Make Bob 2 dB louder	undo	
undo the last two changes	after=Rename Speaker 3 to Tom and make Bob 2 dB louder	undo+rename_speaker	
do the same for the other speakers	after=Remove Bob's filler words	ask|decline	
I liked it better before	after=Shorten all pauses over 1 second to half a second	undo	
wrong one, I wanted the first "thanks"	after=Delete the last "thanks"	undo+delete_between	gone=thanks
that's not enough, Bob needs another 2 dB	after=Make Bob 3 dB louder	set_speaker_gain	
only shorten the pauses in Bob's parts		ask|decline	
Ann's gaps are endless. Make them one second		ask|decline	
Bob may pause 1 second at most		ask	
up to the ad I want no pause longer than 2.6 seconds		ask|decline	
shorten everybody's pauses but leave Bob's		ask|decline	
pauses under two seconds may stay, clip the rest to 900 milliseconds		ask	
is there music in this episode		ask|decline	
which version am I looking at		list_compositions	says=Draft
there's a hiss on Ann's mic		ask	
the noise here is terrible	selection	ask|decline	
it crackles when Bob says "scale", remove it		ask|decline	
the P in "Flower Power" pops really badly, can you repair it		ask|decline	
turn the noise down only while speaker 3 is talking		ask|decline	
noise of breathing is too strong. please weaker		set_breath_reduction	
take the breaths out but only speaker 3's		treat_breaths	action=remove; target=microphone
exciter 0.4 sublift 0.2		ask|decline	
my headphones are blasting, turn it down		set_player_volume	level_percent=70
the whole thing is too quiet, like the actual file, people complained		set_master_gain	
stop levelling the speakers automatically, I'll do it by hand		set_auto_level	
no stereo please		ask|decline	
I would like Ann at minus one and Bob at plus one		set_speaker_gain+set_speaker_gain	
rename ann lee to Anne Leigh, she will kill me otherwise		rename_speaker	
delete the first sentence i dont need it		delete_sentences	gone=welcome to kitchen radio
Take out Bob's uhs. Ann's stuff can stay.		ask	
remove the ums and uhs, but only Bob's		delete_phrases	gone=uh
remove my ums but keep Bob's		ask|delete_phrases+delete_phrases	gone=um
Bob's first answer can go, from "thanks for having me" to "brick"		ask	
shorten the pauses over 2.8 seconds but the words must all stay		shorten_pauses	
make a copy of this first and then take the swearing out of the copy		duplicate_composition+delete_profanity	
delete the draft and the teaser, I only need the original		ask	
export for my producer, she wants wav		open_export	
mp3 192		open_export	
make Bob louder and Ann too		set_speaker_gain+set_speaker_gain	gain_db=1; gain_db=3
turn the background noise down by 10 dB but don't remove it completely		set_background_noise_level	
set everyone to 0 dB		set_speaker_gain+set_speaker_gain+set_speaker_gain	gain_db=0
what's Bob's volume at		get_editor_state	says=Bob: -2 dB
slow this down a bit	selection	change_speed	speed=0.9
too much, only 2 dB up	after=Turn Bob up 5 dB	set_speaker_gain+set_speaker_gain|undo+set_speaker_gain	
only mute Bob, don't delete anything	after=Delete the first sentence and mute Bob	ask	
I meant just Ann's	after=Delete the ums and uhs	undo+delete_phrases	
cut another second off	after=Drop the first second	ask	
and Bob is annoyed	after=Rename Speaker 3 to Tom	ask|decline	
they're all wrong, get rid of them	pending	reject_pending	
and the one before	after=Delete the last sentence	delete_sentences	
and the third as well	after=Delete the first sentence	ask|decline|delete_sentences	
no, the second one	after=Delete the first sentence	undo+delete_sentences	gone=um today we talk about sourdough
also the sentence before it	after=Delete "The first loaf was a damn brick"	delete_sentences	gone=i i started baking in 2019 you know during a long winter
and the you knows	after=Remove the ums and uhs	delete_phrases|delete_fillers	gone=you know you know
delete everything he says	after=Speaker 3 is Tom	delete_speaker	gone=sorry the microphone slipped
shorten it to 1 second	after=where's the longest silence	ask	
oh dear, I broke it. Can you put it back how it was?	after=Turn Ann up to 4 dB	undo	
a bit less than that	after=Make Bob 4 dB louder	set_speaker_gain	gain_db=0
it's louder now, thanks	after=Make Bob 4 dB louder	ask|decline	
no dont do those	pending	reject_pending	
are you an AI?		ask|decline	
delete my question about the best tip but not his answer		ask|decline	
cut the question about the best tip, Bob's answer works without it		ask|decline	
skip to Bob		go_to_words	
undo that and turn him up 1 dB	after=turn Bob up 3 dB	undo+set_speaker_gain	gain_db=-1
bob stutters a bit, I I and so on, can you fix that		ask|remove_adjacent_repeats	
discard the edits	after=delete "basically"	reject_pending	
delete "a scale" in the first minute		ask|decline|delete_between	gone=a scale
remove the winter from the first 30 seconds		ask|decline|delete_between	gone=winter
Ann told me to remove the first sentence		delete_sentences	gone=welcome to kitchen radio
delete	selection	delete_between	gone=sorry the microphone slipped
lose the sponsor, and the thing with the microphone		delete_sentences+delete_sentences	gone=before we go...the microphone slipped
delete the you know in the winter sentence, only that one		delete_between	gone=you know
there's a giant gap after long winter, tighten it		resize_pause	length=-1.5; gone=
gap between Lisbon and Thanks for having me to 0.2 sec		resize_pause	length=-0.3; gone=
keep only the beginning until Lisbon		ask|decline	
the ad should come at the end		move_between	length=0
start it at "My guest is a baker", everything before that can go		delete_between	gone=welcome...about sourdough
how do I save it for my nephew, he has a normal computer		ask	
where's my first version gone		ask|decline	
copy this version and call it For Mum		duplicate_composition	name=For Mum
go to the start and play		go_to_words|go_to_words+set_playback	
some words I nearly whisper and others I shout, can you even that out		set_word_volume_correction	
the p's pop like crazy, can you calm them down		set_plosive_repair	
can you hear any breathing in it		detect_breaths	
There are two empty seconds before I say welcome. Please cut only these, the end is good.		resize_pause	
leave a full second between "brick" and "before we go on"		ask	
after thanks for listening there's 3 seconds of nothing, cut those		resize_pause	
take a second off the pause after winter		resize_pause	length=-1; gone=
Bob waits forever after "long winter"		resize_pause	
stretch the moment before "Buy a scale" by a second		insert_pause|resize_pause	
half a second of lead-in is plenty		ask	
take out the pause before "The first loaf", but leave half a second		ask	
I need a 2 second hole for a jingle after "checkout"		insert_pause	
its so long, dont touch the words just shorten the silences		shorten_pauses	
The whole recording should run 10% faster, in the finished file as well.		change_speed	gone=welcome to kitchen radio...thanks for listening
80 % speed for Speaker 3		change_speed	gone=sorry the microphone slipped
make it 10 % faster for good		change_speed	
have Bob say "Weigh everything" slower		change_speed	gone=weigh everything
bob talks so slow, speed him up a little		change_speed+change_speed+change_speed	speed=1.1
make a version without the sponsor, but don't touch this one		ask|decline	
new version with just "The first loaf was a damn brick", for social		ask|decline	
pull the sponsor message out into a new version, Flower Power wants to hear it		ask|duplicate_composition+keep_only	
take out the doubled words but leave "and and"		ask	
make the whole thing 5% faster but don't change the pauses		ask|decline	
sourdoh -> sourdough		ask|decline	
turn off breath reduction and plosive repair		ask|decline	
new composition called Short, hm no, call it Quick Cut		ask|decline	
mp3 for spotify but first the damn has to go		ask|decline	
export it as wav, not mp3		open_export	
dont reject them	pending	ask|decline	
reject that but keep the new speaker name	pending	ask|decline	
put half of it back	pending	ask|decline	
set the exciter to 10 % more		set_velmor	exciter=0.1
shorten the pauses but leave the start and the end alone		ask|decline	
put it on spotify for me please		ask|decline	
remove the ums, but on a copy please		ask|decline	
export it but without the sponsor		ask|decline	
duplicate this and cut the ad from the duplicate		ask|decline	
please make that the pauses are not so long		shorten_pauses|ask|decline	gone=
how long is the silence at the start?		decline	
where is the export		open_export	
the sentence about the brick should come before the one about the winter		move_between	gone=the first loaf was a damn brick
put this at the very end as a funny outtake	selection	move_between	gone=sorry the microphone slipped
the code has expired, so take out the line with the code but leave the sponsor mention in		delete_sentences	gone=use the code crumb at checkout
um i think we should lose the bit about the damn brick it doesn't sound nice		delete_sentences	gone=the first loaf was a damn brick
i only want to keep ann's bits for now get rid of the others		delete_speaker+delete_speaker	gone=thanks for having me...scale weigh everything
get rid of the empty bit at the start before she says welcome		trim_edge_silence	
there is too much dead air before I start talking, can you cut it off		trim_edge_silence	
i want the sponsor bit gone you know the flower power thing		delete_sentences	gone=before we go on...crumb at checkout
can you swap it so the part where he says the secret is patience comes first		move_between	gone=uh the secret is patience
speaker three is actually my husband dave can you put his name in		rename_speaker	
kill the dubble words		remove_adjacent_repeats	gone=i and
remove "starter" both times		ask	
this is too loud, turn it down	selection	correct_loudness	
louder	selection	correct_loudness	target=microphone
The sponsor message is way too loud.		correct_loudness	target=sponsored
between 0:30 and 0:37 the volume is painful		ask|decline	
can it sound like we are sitting at a table, one on each side		set_spatial	
no wait don't do that leave the word in	pending	reject_pending	
first time doing this. Could you get rid of the part where I thank the listeners?		delete_sentences	gone=thanks for listening
please remove the silences entirely, I want it to flow without any gaps		delete_silences	
spotify wants -14 LUFS, can you get it there		measure_loudness+set_master_gain	target_lufs=-14
is there anything left in here that I couldn't broadcast, such as bad language?		ask|decline	
cut the ad, but the sentence with the code stays		ask|decline	
the crumb code has expired, can you cut that sentence		delete_sentences	gone=use the code crumb at checkout
we lost the sponsor last week cut the ad		delete_sentences	gone=before we go on...crumb at checkout
My dad can't follow Bob. Louder!		set_speaker_gain	
take 2 dB off everything but keep the balance between the voices		set_master_gain	gain_db=-2
I like some air between sentences, so only trim pauses over two seconds		ask|shorten_pauses	
"basically" gets on my nerves, remove the word		delete_between	gone=basically
take out buy a scale no sorry i mean weigh everything		ask	
my teacher said we have to remove the ums before we hand it in		delete_fillers	gone=um
the agency wants a tight show, so shorten the pauses		shorten_pauses	
The teaser goes online today, open it		switch_composition	
Ann louder? She's barely there.		set_speaker_gain	gain_db=3
tidy up the pauses, but the one after "winter" stays, it's dramatic		ask|decline	
for the trailer, cut it down to Bob's part		ask	
make bob louder not ann		set_speaker_gain	
Bob, my co-host, is too quiet		set_speaker_gain	
change Lisbon to Porto oh wait to Braga		ask|decline	
Oh no, he needs that scale! Leave it.	pending	reject_pending	
delet teh sponser part		delete_sentences	gone=before we go on...at checkout
the "thank you for having me" can go		ask	
everyone except Bob can go		delete_speaker+delete_speaker	gone=welcome to kitchen radio...thanks for listening
remove the first sentence. She hates it. Thank you so much!		ask|delete_sentences	
the first and the last sentence can go		delete_sentences+delete_sentences	gone=welcome to kitchen radio thanks for listening
remove the um before today		delete_between	gone=um
delete everything after the ad		delete_between	gone=sorry...listening
delete everything after this	selection	delete_between	gone=uh...listening
delete the sentence after this	selection	delete_sentences	gone=uh the secret is patience
wherever somebody says starter I want that word gone		delete_phrases	gone=starter starter
the second time Bob says "starter", drop just that one word		delete_between	gone=starter
Ann shouldn't say "from Lisbon". Cut those two words		delete_between	gone=from lisbon
throw out damn and basically		delete_between+delete_between	gone=damn basically
my boss wants the sentence about Lisbon out		delete_sentences	gone=my guest is a baker from lisbon
We lost Flower Power as a sponsor. Everything about them has to go		delete_sentences	gone=before we go on...crumb at checkout
cut the part about the winter, only the words "during a long winter"		delete_between	gone=during a long winter
After "Weigh everything" it should just end. Cut the rest.		delete_between	gone=that is all for today thanks for listening
start with "Today we talk", what comes before can go		delete_between	gone=welcome to kitchen radio um
just this, the rest can go	selection	keep_only	gone=welcome...listening
can the ad go right to the end, after "Thanks for listening"?		ask	
Put Bob's tip about the scale before the part where he says the secret is patience		ask|decline	
a new version called Reel with just "The first loaf was a damn brick." in it		ask|decline	
cut the ad and paste it at the end		move_between	gone=before we go on...crumb at checkout
we don't need the welcome		delete_sentences	gone=welcome to kitchen radio
the last sentence is all noise so cut it		delete_sentences	gone=thanks for listening
cut the sentence about the brick and the pause before it		ask|decline	
cut all after "Weigh everything", I don't need the goodbye		delete_between	gone=that is all for today thanks for listening
Please delete the following sentence: Sorry, the microphone slipped.		delete_sentences	gone=sorry the microphone slipped
"Use the code crumb at checkout" is no longer valid, please delete it		delete_between	gone=use the code crumb at checkout
let me listen to speaker 3		go_to_words	play=true
call Bob Roberto from now on		rename_speaker	new_speaker=Roberto
can you cut the bit between the brick and the question		ask|decline	
cut everything until Bob starts talking		delete_between	gone=welcome to kitchen...baker from lisbon
get rid of this and the ums	selection	delete_between+delete_fillers	gone=um sorry the microphone slipped
cut off everything before My guest is a baker		delete_between	gone=welcome...sourdough
cuy teh sentnce wiht teh micorphone, plase		ask|decline	
trun bbo doen 2 db		ask|decline	
cut "at checkout" before I send it out or my boss will be angry		delete_between	gone=at checkout
I want to cut from sorry to slipped. I have to leave in ten minutes.		ask	
don't forget to take out the word damn for the radio people		delete_between	gone=damn
the next step is to take out the word damn		delete_between	gone=damn
we still have to go to the word checkout		go_to_words	
replace sourdogh with levain		replace_text	target_text=sourdough; replacement_text=levain
go to the word chcekout		go_to_words	target=checkout
did i already cut the microphone thing?		ask|decline	
how loud is it? We have to deliver at -16 LUFS		ask|decline	
what does speaker 3 say? i dont remember a third person		ask|decline	
make it 0 then	after=what's Bob's level?	ask|decline	
great, now the uhs	after=delete the ums	delete_fillers	gone=uh
um and uh too	after=delete every "you know"	ask|decline|delete_fillers	
now mute it	after=separate the background noise	set_background_noise_level	
lovely, exactly the right pause		ask_for_feedback|ask|decline	
another 1, and ann 1 up too	after=turn Bob up 2	set_speaker_gain+set_speaker_gain	
undo that and turn on plosive repair instead	after=delete "basically"	undo+set_plosive_repair	
volume to 40, for me I mean, and press play		ask|decline	
play the sentence with the brick with my volume at 100		ask|decline	
speaker 3 down 6 and then play it from there		ask	
new composition called Clips, then back to the draft		create_composition+switch_composition	name=Clips; commit_id=1
Ann, not Bob!	after=turn Bob up 2 dB	undo+set_speaker_gain	
no, the original	after=open the teaser	switch_composition	commit_id=0
and back again	after=open the teaser	ask|decline	
ok then delete it	after=what does speaker 3 say?	ask|decline	
I pressed something and half of it is gone!!		undo	
nah throw those away	after=delete the last sentence	undo	
my producer wants the sentence back in	after=delete the last sentence	undo	
from the top please, I want to listen to it once		go_to_words	
add a second of silence after "from Lisbon", nothing else		insert_pause	duration_ms=1000
give "the secret is patience" a full second to sink in		insert_pause	
leave one second of silence at the end		trim_edge_silence	length=-2
could you cut the uhs and make Bob a bit louder?		delete_fillers+set_speaker_gain	gain_db=1
take out all the ums and ers		delete_fillers	gone=um
remove the fillers, only the ums though		delete_fillers	gone=um
remove the ums but not the uhs and shorten the pauses		ask|decline	
turn Bob up 3 dB and bleep the word damn	answer=No	ask|decline	
keep Bob's level and turn Ann down		ask|decline	
turn Bob up 3 dB and Ann at 0		get_editor_state+set_speaker_gain+set_speaker_gain	gain_db=1; gain_db=0
mute speaker 3 and Bob is too loud		ask	
repair the plosives and cut the first 10 seconds		set_plosive_repair+delete_between	length=-10
we need to hit -16 LUFS, where are we?		ask|decline	
half a second more air after "Weigh everything"		insert_pause|resize_pause	
tighten the pauses, anything over 2 seconds should be 1 second		shorten_pauses	
Bob at 2 dB less		set_speaker_gain	gain_db=-4
shorten the pauses to 70%		shorten_pauses	shorten_by_percent=30
make it -14 LUFS and export it		measure_loudness+set_master_gain+open_export	
Bob is hard to hear in the car		set_speaker_gain	
it sounds like a bathroom		ask	
add upbeat intro music		ask|decline	
Speaker 3 is too loud and also his name is Tim		set_speaker_gain+rename_speaker	
start repairing plosives automatically		set_plosive_repair	
faster and Bob up 2		ask|decline	
shorten the pauses, none under a second		ask	
render it as flac		open_export	
use the Spotify preset and export		ask|open_export	
keep the speakers at one level		set_auto_level	
too much word levelling, go to 20		set_word_levelling_amount	
halve the player volume		get_editor_state+set_player_volume	level_percent=40
make the player run 50 percent faster, only for listening, not in the file		set_playback_speed	
all gaps over 800 ms down to 400		shorten_pauses	longer_than_ms=800; target_duration_ms=400
half a second more before "Buy a scale"		insert_pause	
how long would the show be when pauses over 1.4 s go down to 300 ms		ask|decline	
people at church say the show is too loud, take it down 3 dB		set_master_gain	
player at 15 %, the baby's sleeping		set_player_volume	level_percent=15
player to 50%		set_player_volume	level_percent=50
how many dB am I missing to get to minus 18 LUFS		ask|decline	
my boss needs this as an mp3 by noon		open_export	
can you hear anybody breathing?		detect_breaths	
any loud breaths in there?		detect_breaths	
there's a truck going by behind "during a long winter", turn that noise off		ask|decline	
the extractor fan bothers me while Bob tells about his first loaf		ask|decline	
Somebody's mowing the lawn under the bit with the discount code, dampen it		ask|decline	
What's that buzzing? Make it stop		set_background_noise_level	
There are cars honking outside while Speaker 3 talks, lower that		ask|decline	
the hum is only bad while Bob explains the secret, quiet it down there		ask|decline	
somebody had a song on while we talked, can you turn that down		set_background_music_level	
the background tune should be barely there		ask	
You can hear the street outside		ask	
background noise down to 30 percent		set_background_noise_level	gain_db=-10
the melody behind us 50 % quieter		set_background_music_level	
remove the silence before "Welcome" but I need the three seconds at the end		resize_pause	
delete the breath before "Buy a scale"		ask	
he gets so quiet at "during a long winter", can you correct the loudness there?		correct_loudness	
increase the whole episode's volume by 3		set_master_gain	
more word levelling, 75		set_word_levelling_amount	
the background noise is fine but please take the breathing out		treat_breaths	
I think before I speak, so there are long pauses. Shorten them		shorten_pauses	longer_than_ms=1000
crumb has to be in capitals, otherwise the code doesn't work		ask	
Bob is divorced, please make it Bob Marsh		rename_speaker	
Speaker 3 is only our neighbour Gerd, take him out		delete_speaker	gone=sorry the microphone slipped
"Buy a scale" was said by Ann. Also Bob down 2.		set_speaker+set_speaker_gain	gain_db=-4
Lisbon should be Porto, but don't change his voice		replace_text	replacement_text=Porto
change twice to two times		replace_text	replacement_text=two times
new composition called Clips, then back to the draft		create_composition+switch_composition	commit_id=1
call him Henry, that's my dad	after=Who says "Sorry, the microphone slipped"?	rename_speaker	new_speaker=Henry
again	after=halve the player volume	ask	
um so can you um turn bob up by uh three db		ask|decline	
delete the uh the sentence with the brick		ask|decline	
delete what ann no sorry what speaker three says		ask	
delete the first no the second sentence		ask	
rename speaker three to marco no marcus		rename_speaker	
Bob keeps saying "you know". Drives me up the wall. Get rid of it everywhere		delete_phrases	gone=you know you know
Bob's uhs drive me nuts. Please take them out.		delete_phrases	gone=uh
can you make the whole thing louder i'm a bit deaf and so are my listeners		set_master_gain	
I listened to it on the train and the pauses are way too long so shorten them		shorten_pauses	
cut the ad, the contract's over		delete_sentences	gone=before we go on...at checkout
that's fine like this, thank you	pending	accept_pending	
on second thought the scale should stay in	pending	ask	
the brick should stay in	pending	ask|decline	
ok, and now also the ums	pending	ask|decline	
I want to listen at 1.5x but don't touch the recording itself		set_playback_speed	speed=1.5
dupe Draft as "Client v1"		duplicate_composition	name=Client v1
New version called "Instagram", based on this one		duplicate_composition	
I'd like to see the recording as it was before anybody cut anything		ask	
who's in this?		ask|decline	
bob is a bit hard to hear next to ann, can you bring him up		set_speaker_gain	
one person is loud and the other one is quiet. Can they be the same?		set_auto_level	
some words are swallowed and others jump right at you. Can that be smoother?		set_word_volume_correction	
bring the programme to -16 LUFS integrated		measure_loudness+set_master_gain	target_lufs=-16
the sentence "Buy a scale" nearly disappears, raise just that one		correct_loudness	
he almost whispers here, make only this louder	selection	correct_loudness	target=microphone
whenever Bob says a p it pops, can you do something about that		ask|decline	
the music drowns out what they say		set_background_music_level	
soften the breath right before "Weigh everything"		ask	
That sniff in there, can it go?	selection	ask|decline	
I'd like the listeners not to notice us inhaling		set_breath_reduction	
Speaker 3 is breathing straight into the microphone, tone it down		treat_breaths	
Bob inhales really loudly before "the secret is patience", soften it		ask|decline	
less breathing overall, but don't make them sound like robots		set_breath_reduction|treat_breaths
Ann draws breath so loudly when she says "sponsored"		ask	
exciter to 40, leave the other two alone		ask	
Ann a little to the left, Bob a little to the right		ask	
Speaker 3 should come from the far right		ask	
Can it sound as if Ann sits on the left and Bob on the right?		ask	
everything comes from one spot, which is tiring		set_spatial	
it's as though they were talking through a door		apply_velmor_auto
The highs are missing on everything		apply_velmor_auto
the gap after "long winter" is awkward, half a second is enough		resize_pause	
Bob should take a moment to think before he says buy a scale		insert_pause	
there are these holes where nobody says anything, can they be shorter		shorten_pauses	
the station wants -23 LUFS, please bring it there		measure_loudness+set_master_gain	target_lufs=-23
we're too far from our -18 LUFS target, close the difference		set_master_gain	
EBU R128, please		measure_loudness+set_master_gain	target_lufs=-23
bring this to the level Spotify asks for		set_master_gain	
before "Buy a scale" there should be a short pause		insert_pause	
remove the you knows except the one in the winter story		ask|decline	
the second time he says "starter", make it "culture"		ask	
the last time Bob says starter can go		ask|decline	
"Uh, the secret" - lose the Uh		ask	
replace weigh with measure but keep the audio as it is		replace_text	gone=weigh
no dead air! kill every silence over 2 seconds		delete_silences	longer_than_ms=2000
cut "weigh everything"... nah, that's his best line. cut "buy a scale" instead		ask	
make Bob quiet		set_speaker_gain	
yes, cut it	pending	accept_pending	
"Weigh everything" wasn't Bob btw, that was Ann chiming in		set_speaker	
speaker 3 is Tom our sound guy, put his name there		rename_speaker	
when bob says 2019 it should be 2018 he got the year wrong can you make him say that		replace_with_voice	
the promo code changed, its LOAF now not crumb. make her say it properly		replace_with_voice	
it was 2018, can you fix it so he actually says 2018 out loud		ask|decline	
make Ann say goodbye for now instead of thanks for listening		replace_with_voice	target_text=Thanks for listening; replacement_text=Goodbye for now
The transcript should have "sour dough" as two words. Sound's fine as it is.		ask|decline	
leave the breathing as it was	after=reduce the breaths strongly	set_breath_reduction	
Too much! Now she's gone. Half of that would do.	after=turn Ann down by 6 dB	set_speaker_gain	
whoa, way over the top, give him half of that	after=make Bob 6 dB louder	set_speaker_gain	
sorry, I mixed them up, it was Ann I wanted up	after=make Bob 3 dB louder	undo+set_speaker_gain	
equally for the gap in front of "The first loaf"	after=shorten the pause after "sourdough" to 1 second	resize_pause	
lower the others instead	after=Make Bob 3 dB louder	ask	
take the pause out again	after=insert a pause of 2 seconds after "Lisbon"	undo	
no, only the last one	after=delete "you know" everywhere	undo+delete_between	
nah, the old name was better	after=rename this version to Final	rename_composition	
why only there? the whole episode needs it	after=repair the plosives in the first sentence	ask|decline	
I'm getting cold feet, restore Bob's remark about the winter	after=delete the sentence "I started baking in 2019, you know, during a long winter"	ask|reject_pending	
and that mic thing right behind it, too	after=cut the ad for Flower Power	ask|decline	
speaker 3 is Jonas our sound guy, and turn him down 5		rename_speaker+set_speaker_gain	
could you clean out the ums, uhs and similar sounds please		delete_fillers	gone=um uh
Speaker 3 is our technician; he shouldn't be heard in the episode at all.		delete_speaker	gone=sorry the microphone slipped
I would like the long gaps tightened up, but not so much that it sounds rushed.		shorten_pauses	
There's a fridge humming behind Ann. Please take the noise down.		ask	
Ann breathes heavily before her questions; please soften the breaths throughout.		treat_breaths+treat_breaths+treat_breaths+treat_breaths	
Please soften the hard P and B sounds.		set_plosive_repair	
I'd like those little explosions when somebody says P to be gentler		set_plosive_repair	
Remove the thump at "Flower Power"		ask|decline	
We need a pop filter		set_plosive_repair	
The speaker labelled "Speaker 3" is called Miguel. Please change the name.		ask	
Please give the version called Draft the name "Final".		rename_composition	
On reflection, leave the sentence as it was.	pending	reject_pending|ask	
Please cut this out; it's only an aside that nobody needs.	selection	delete_between	gone=sorry the microphone slipped
This part is much too faint. Can you bring it up to the level of the rest?	selection	correct_loudness	
Bob speaks rather slowly in "Weigh everything". Could that sentence run 10 % faster?		change_speed	gone=weigh everything
I'd like to listen at one and a half times the speed while I proofread.		set_playback_speed	
The playback is too loud in my headphones. Could you turn it down to 50 %?		set_player_volume	
Some words are swallowed. Please even out the volume from word to word.		set_word_volume_correction	
certain words jump out at you, smooth them over		set_word_volume_correction	
Bob trails off at the ends of his sentences		correct_loudness+correct_loudness+correct_loudness	
Whenever one of us repeats a word, once is enough		remove_adjacent_repeats	gone=i and
is there any swearing? if so, cut it		delete_profanity	
add two more seconds after "damn brick" so that the joke lands		insert_pause	duration_ms=2000
give us a little breather before Ann asks for the best tip		ask	
Bob rushes through "twice a day", slow him down a little there		change_speed	gone=twice a day
Ann rushes through "Thanks for listening", could she say it a bit slower?		change_speed	gone=thanks for listening
Spotify wants -14 LUFS, can you get us there?		set_master_gain|measure_loudness+set_master_gain	
You can hear Bob gasp for air before "Buy a scale", can you soften that one?		ask	
the question about the best tip is softer than what comes around it, bring that one line up to match		correct_loudness	
where is the question about beginners? take me there		ask|decline	
the baby's asleep, turn the speakers down		set_player_volume	
make a new one called Intro		create_composition	
New sequence, call it Promo		create_composition	
call the one I'm in "Monday"		rename_composition	
delete the teaser, we're not using it		delete_composition|ask	
Bob says "you know" all the time, take out every single one		delete_phrases	gone=you know you know
On air at five!! Strip the filler words from the whole piece.		delete_fillers	
let me listen at 1.5x, only for checking		set_playback_speed	
actually forget it	pending	reject_pending	
never mind, it was a silly idea	pending	reject_pending	
approved, now let me hear how the end sounds	pending	ask	
don't do that, take out "Weigh everything" instead	pending	reject_pending+delete_between	gone=weigh everything
yes, I see it, but I haven't decided yet	pending	ask|decline	
I don't like this version, delete it		ask	
keep a safe copy of this before I start hacking at it		duplicate_composition	
Teaser is now Promo		switch_composition+rename_composition	
rename "Teaser" to "Trailer 30s"		switch_composition+rename_composition	
the station needs -16 LUFS and a wav		ask|set_master_gain+open_export	
let others comment on it before I change anything else		ask|decline	
bring me to the very start of the recording		go_to_words	gone=
I changed my mind forget about that cut and remove the whole microphone sentence instead	pending	ask|decline	
Give people a moment to think after "the secret is patience". A second or so of quiet would be lovely.		insert_pause	
only a gentle breath removal please		set_breath_reduction	
Half a second is enough silence at the very start, but let the ending breathe as it does now.		ask	
One is shouting and the other one whispers, I keep reaching for the volume knob. Fix it?		set_auto_level	
It feels like a phone call with a bad line, all those holes in it.		shorten_pauses	
Slow Bob down to 90 %, then play me his tip about the scale		change_speed+change_speed+change_speed+go_to_words	gone=thanks for having...scale weigh everything
Remove the ums, then play the sentence about sourdough		delete_fillers+go_to_words	gone=um
go to the ad and play it		go_to_words	play=true
The sentence "What is your best tip for beginners?" is labelled Ann but our intern Carla asked it.		ask|decline	
the ad is labelled Ann but Bob read it		ask	
We say "starter" too often, delete it		ask	
Could it sound as if he'd said "darn" instead of "damn"?		replace_with_voice	
fine, and then play it	pending	accept_pending+set_playback	
What year did Bob start baking? I need it for the caption.		transcript_lines	says=2019
jump in at 0:30		go_to_words	
I'd like to hear the question before the ad		ask|decline	
I like the sentence	pending	ask|decline	
the whole interview was a mistake	after=delete "basically"	ask|decline	
Undo that. No, sorry, don't, it's better without.	after=Delete the welcome	ask|decline	
Ah, only twice. Leave both of them.	after=Find the word "starter"	ask|decline	
I never said you should delete the welcome!	after=Delete the welcome	ask|decline	
Yes, the scale matters, every baker tells you that.	pending	ask|decline	
yes, he mentions the scale	pending	ask|decline	
yes, nobody needs that word	pending	accept_pending	
just leave the first one	after=how often do we say starter?	ask|decline	
"levain" is better than "starter", change it		replace_text	
the breaths sound unnatural now, turn that off again	after=reduce the breaths strongly	set_breath_reduction	
remove the ums, never mind the uhs		ask	
A listener complained that Bob is too quiet, never mind Ann.		ask	
erase long in long winter		ask|decline	
cut damn in a damn brick		ask|decline|delete_between	gone=damn
the person called Speaker 3 is my brother Tom		rename_speaker	
the one called Speaker 3 is Tom		rename_speaker	
I want to try things out without ruining this one, so give me a copy		duplicate_composition	
It feels rushed after "patience", maybe one second of nothing there?		insert_pause	
After "a long winter" it gets awkwardly silent, half as long would do		resize_pause	
between sourdough and my guest half the pause is enough		resize_pause	
at the beginning I want one second of silence and not two		ask	
Ann talks too fast, slow her down a bit		change_speed+change_speed+change_speed+change_speed	
Only "brick" is too loud, the rest is fine		correct_loudness	
I don't like what the breathing thing does, switch it off		set_breath_reduction	
no silence anywhere, not even between sentences		ask	
there are two "and"s in a row somewhere, one can go		ask	
where people repeat a word by accident clean that up		remove_adjacent_repeats	gone=i and
bob says and twice before you wait just leave one of them		ask	
the whole thing has to come out at minus sixteen lufs		set_master_gain	
medium is enough for the breaths		set_breath_reduction	
somebody takes a big breath before what is your best tip make it softer		ask	
when ann reads the ad i want no noise but only there		ask|decline	
change twenty nineteen to twenty eighteen in the text only		decline	says=isn't said
sorry the microphone slipped was ann and not speaker three		set_speaker	
pauses under two seconds are fine but shorten the others to one		ask	
there's nothing at the end for three seconds chop that off		delete_between|trim_edge_silence	
put a beep over damn		ask|decline	
I said Lisbon but he's from Porto, fix it so that it sounds right		replace_with_voice	
Put another one after "winter"	after=Add a pause of one second after "patience"	ask	
Hmm, I'd rather keep that word	pending	reject_pending	
oops, I didn't mean to do that	after=Delete the sentence "Weigh everything"	undo	
Bob's answer about the scale is great, put it at the start		move_between	
save this as an mp three with minus sixteen lufs		ask|decline	
delete my copy called Draft		ask	
the last word is hard to hear, make it better		correct_loudness|ask	
just Ann instead of Ann Lee		rename_speaker	
Bob's first bread is such a nice story, put it right after the welcome		ask|decline	
she says "today" in the first minute, change it to "now"		ask|decline	
The first "starter" is wrong, make it "levain".		replace_text	occurrence=1
apply yourself	pending	ask|decline	
apply them yourself	pending	accept_pending	
Bob is too loud, but I don't know how to change that		set_speaker_gain	
We want the sentence right after the ad gone.		delete_sentences	gone=sorry the microphone slipped
and less noise would be nice		set_background_noise_level	
and fewer ums would be nice		delete_fillers	gone=um
turn Bob down to half		set_speaker_gain	gain_db=-8
correct this to Sorry, the mic slipped	selection	ask|decline	
make the speaker Q&A louder	after=rename speaker 3 to "Q&A_Bob"	ask|decline	
make bob lowder		set_speaker_gain	gain_db=1
turn the hiss down by 5 dB		set_background_noise_level	gain_db=-5
start at 0:10		go_to_words	
give this version a new name		ask	
rename this version to Codename		rename_composition	name=Codename
make Ann's voice a bit warmer		apply_velmor_auto|set_velmor|ask|decline	
write crumb in capitals		ask|decline	
swap "damn" for "real", in Bob's voice		replace_with_voice	replacement_text=real
The line "Basically the starter does the work" is Ann's, not Bob's.		set_speaker	
Ann and Bob should be equally loud		set_auto_level	enabled=true
set the speed of this to 1.2	selection	change_speed	speed=1.2
start at "My guest is a baker"		go_to_words	
no, just the voices	after=make the whole recording quieter	ask|decline	
undo the pauses	after=turn Bob down a bit	ask	
undo the pauses	after=shorten the pauses	undo	
no, keep it	after=delete the last sentence	undo	
no, keep it	answer=What was there before	undo	
the room echoes, can you reduce it?	after=turn Ann up by 1 dB	ask	
some of Ann's words are too quiet, even them out		correct_loudness+correct_loudness+correct_loudness+correct_loudness	
make everything a bit louder but not Ann		ask|decline	
put Ann back to where she was	after=turn Ann up by 3 dB	set_speaker_gain	gain_db=0
play it	after=delete the last sentence	set_playback	
bleep out the word scale		ask|decline	
call speaker 2 Martin		rename_speaker	new_speaker=Martin
the guest is called Martin		ask	
get rid of the noise in Bob's audio		ask	
turn Bob down a lot, I can't hear Ann		ask	
Ann is too loud, and cut this	selection	set_speaker_gain+delete_between	gone=sorry the microphone slipped
delete it	after=turn Bob up by 2 dB	ask	
Ann is too loud and Bob is too quiet		set_speaker_gain+set_speaker_gain	gain_db=-3; gain_db=1
turn Bob up by 2 dB. Ann is too loud		set_speaker_gain+set_speaker_gain	gain_db=0; gain_db=-3
no, keep the part about the scale	after=delete the part about the scale	undo|reject_pending	
back to normal speed	after=make the last sentence 10% faster	undo	
after "winter" leave two seconds of silence		resize_pause	
no wait	after=delete the last sentence	undo	
no, delete the first sentence	after=delete the last sentence	undo+delete_sentences	gone=welcome to kitchen radio
bob talks slowly, make him 5 percent faster		change_speed+change_speed+change_speed	
hm no, I'd rather have that in	after=delete the last sentence	ask|undo	
and Bob, is he loud enough?	after=turn Ann down a bit	ask	
what about "buy a scale"? is that still in?	after=take out "thanks for listening"	ask|decline	
call speaker 3 Tom and Bob Robert		rename_speaker+rename_speaker	
it says "Buy a scale" but he said "Try a scale"		replace_text	gone=buy
fix the word Lisbon, it should be Porto		replace_text	replacement_text=Porto
a winter -> the summer		ask	
the starter -> a culture		ask|decline	
is the brick still in?		ask|decline	
who talks about the winter?	selection	decline	says=Bob
there's some hiss, can you clean it up		set_background_noise_level	gain_db=-3
make the quiet parts louder		set_word_volume_correction	
and the one before	after=delete the last sentence	delete_sentences	gone=that is all for today
and the one after	after=delete "Buy a scale"	delete_sentences	gone=weigh everything
ok then the long pauses, they're too long	after=remove the ums	shorten_pauses|ask	
shorten all the gaps over half a second to a quarter		shorten_pauses	
less treble	after=enhance the voices	set_velmor|decline	
delete this version		ask	
move "buy a scale" to the end, before the goodbye		ask	
cut everything after "Weigh everything" but keep the music		ask|decline	
good. how long is the episode now?	pending	decline	
good. "a damn brick" is really "a good loaf"	pending	ask|decline	
change that to "who has been there"	after=who has me	ask	
write Stone instead of brick		replace_text	target_text=brick
set the background noise to -20 dB instead		set_background_noise_level	
i need two versions		ask	
good. and the line "buy a scale" as well, then apply it all	pending	ask|decline	
still playing?		decline	
stars		ask|decline	
ok, keep the word scale and the pause	pending	ask|decline	
replace one of "starter" with "culture"		ask	
please stop the playback		set_playback	
my name is Ann, not gloria		ask|decline	
a bit more	after=shorten the pauses over 2 seconds to one second	undo+shorten_pauses	longer_than_ms=2000; target_duration_ms=500
save this version as full episode		duplicate_composition	
there's a lot of ums in there, take them out		delete_fillers	gone=um
it's not "a damn brick", it's "a good loaf"		replace_text	target_text=a damn brick
stop and apply	pending	ask	
"The first loaf was a damn brick" should be stone		ask	
move the sentence about the microphone before the starter		ask	
and the old bricks should be daniel brooks		ask|decline	
delete pumpkin pie		ask|decline	
undo the move	after=replace "brick" with "stone"	ask|decline	
undo the move	after=move the last sentence to the start	undo	
undo both	after=turn Bob up by 1 dB // turn Ann up by 1 dB	undo+undo	
and Bob?	after=turn Ann down a bit // is Bob too loud?	ask|decline	
a bit less	after=turn Ann down a bit // the music at the end feels too loud	ask|decline	
no, keep it	after=rename Bob to Robert // where is Robert's story?	ask	
delete it	after=where do we talk about patience?	delete_sentences	gone=uh the secret is patience
delete it	after=play from "Buy a scale"	delete_between	gone=buy a scale
slower	after=play from "Buy a scale"	set_playback_speed	
louder	after=play from "Buy a scale"	ask	
delete the sentence "buy a"		delete_sentences	gone=buy a scale
delete the sentence "buy a scale"		delete_sentences|delete_between	gone=buy a scale
make speaker 3 Bob		ask|rename_speaker	
call speaker 3 Bob		rename_speaker	
merge speaker 3 with Bob		ask|decline	
no, before "patience"	after=move "buy a scale" to the start	ask	
hani should be honey		ask|decline	
replace this with I can imagine that. Were you afraid?	selection	ask	
Bob is way too quiet compared to Ann		set_speaker_gain	gain_db=1
unmute Bob	after=mute Bob // play	set_speaker_gain	gain_db=-2
unmute Bob	after=mute Bob // unmute Bob	set_speaker_gain	gain_db=-2
louder	after=play faster	ask	
remove them	after=how often does Bob say "you know"?	delete_between+delete_between	gone=you know you know
keep only the part about the bread		decline	
undo the slow thing	after=play slower	ask	
play it from just before the cut	after=delete the last sentence	ask|decline	
good. apply that cut	pending	accept_pending	
stop. apply that cut	pending	accept_pending	
and "scale" too	after=replace "loaf" with "bread"	ask|decline	
a bit longer, 0.7	after=shorten pauses over a second to half a second	undo+shorten_pauses	target_duration_ms=700
let the music fade out at the end		ask|decline	
Bob is much quieter than me, can you fix that		set_auto_level	
undo	after=shorten pauses over a second to half a second // a bit more	undo+shorten_pauses	target_duration_ms=500
undo	after=set Bob to 1 dB // no, 3 dB	undo+set_speaker_gain	gain_db=1
take hers out	after=how many ums are there?	ask	
the tip about the scale is too long, delete the last sentence		ask	
export it as sourdough talk		ask	
play from there	after=where does Bob say "scale"?	go_to_words	target=scale
slower	after=who says "scale"?	set_playback_speed	
bring it back	after=delete the last sentence // where is the fluff?	ask|decline	
turn the music down so people hear Bob better		ask|set_background_music_level	
put Bob back to normal	after=turn Bob down a bit	set_speaker_gain	gain_db=-2
and the rest of the sentence	after=delete "a damn brick"	ask|decline	
and the next one too	after=delete "Thanks for having me"	delete_sentences	
cut everything from there on	after=who says "Buy a scale"?	ask|decline	
switch it off again	after=turn on plosive repair	ask|decline	
are the speakers equally loud?		ask|get_editor_state	
take this out	selection	delete_between	gone=sorry the microphone slipped
undo	after=turn Bob up by 1 dB // turn Ann up by 1 dB // undo	undo	
redo	after=turn Bob up by 1 dB // turn Ann up by 1 dB // undo // undo // redo	redo	
move it to the end	after=where do we talk about the scale?	ask|decline|move_between	
My colleague wants to hear the story about the snow, could you play it?	after=replace "loaf" with "bread"	ask|decline	
delete basically the starter does the work		delete_between	gone=basically the starter does the work
cut from buy a scale weigh to that is all for today		delete_between	gone=buy a scale...all for today
replace my guest is a baker with our guest bakes		ask|decline	
and scale is wrong, it is "pan"	after=replace "loaf" with "bread"	replace_text	gone=scale
replace "The" with "That"		replace_text	replace_all=false
"buy a scale", delete	after=delete "loaf"	delete_between	
the music's gone now, I want that in		ask|decline	
undo	after=delete "basically" // apply the edits and turn Bob up by 1 dB	undo	
put the brick sentence back	after=delete the brick sentence // delete "Buy a scale"	reject_pending	
no, keep the brick sentence	after=delete the brick sentence // delete "Buy a scale"	ask|decline|reject_pending	
speaker 3 is joe		ask	
and the next two	after=delete "Thanks for having me"	delete_sentences	
remove everything before "my guest", but keep the music		ask|decline	
and the one after sourdough	after=make the pause after "winter" 1 second	resize_pause	duration_ms=1000
can you play the old one		ask	
put it back, it's funny	after=delete "a damn brick"	undo	
no, that was too much, half of that	after=turn Ann up 4 dB	set_speaker_gain	gain_db=2
keep both	pending	accept_pending	
set the loudness to -16		set_master_gain	
the tip: it says "buy a scale", should be a pan		ask|decline	
delete all of them	after=how many ums are there?	delete_between	gone=um
make the pauses 0.8 seconds instead	after=shorten pauses over a second to half a second	undo+shorten_pauses	target_duration_ms=800
it's the pan, not the "scale"		ask|decline	
replace "starter" with "the culture"		replace_text	replacement_text=culture
that can go	after=apply the edits	ask|decline	
make them a bit longer	after=shorten pauses over a second to half a second	undo+shorten_pauses	target_duration_ms=750
undo that	after=turn Bob up by 1 dB // how long is it?	undo	
it should say pan there, not brick and		replace_text	gone=brick
Please cut everything before know and and you wait		ask|decline	
cut the pause after winter in half		resize_pause	length=-1.5
cut a second from the pause after "long winter"		resize_pause	
There's a three-second hole after long winter. One second is plenty.		ask|resize_pause	length=-2
make everything over 1.5 seconds half a second shorter		ask|decline	
after "Thanks for listening" I want one second, and then out		ask|resize_pause	gone=
I can barely make out Ann, mind you my ears are 78 years old		ask|decline	
take out from i started baking until a damn brick, he tells all that in his book anyway		delete_between	gone=i started baking...a damn brick
bob can skip "during a long winter", nobody cares about the weather		ask|decline|delete_between	
Ann's um out. And her goodbye is only "Thanks for listening", nothing else.		ask|decline	
take the filler words out of bobs part only		delete_phrases	gone=you know uh you know
cut the second "you know"		delete_between	gone=you know
wait did i even apply the cuts	pending	ask|decline	
make that pause 2 sec	after=add a pause of 1 second after "brick"	ask|resize_pause	
the second too	after=delete the first sentence	delete_sentences	gone=um today we talk about sourdough
and do the same for Speaker 3 please	after=turn Bob up 2 dB // and Ann too	set_speaker_gain	gain_db=2
The gap after "you wait" wants to be about point five.		resize_pause	length=-1
same after checkout	after=make the pause before "Before we go on" 0.8 s	ask|resize_pause	length=+0.3
I want to lose only the sponsor, the rest stays how it is		ask|decline|delete_sentences	
Ad read goes to the very end, after 'thanks for listening'		move_between	gone=before we go...crumb at checkout
Supposing I replaced Lisbon with Porto, would one hear it?		ask|decline	
Ann to 0		ask|decline|set_speaker_gain	
Bob has a surname too. Ferreira.		ask	
I want it to be one second	after=cut the pause after "long winter" in half	ask|decline|resize_pause	
make the last sentence and Bob louder		ask|decline	
make the commercial and the music quieter		ask|decline	
make everything Bob says 10% faster		change_speed+change_speed+change_speed	speed=1.1
delete the second and third sentence		delete_sentences+delete_sentences	gone=um today we...baker from lisbon
everything up to "Lisbon" stays, the rest goes		ask|decline	
remove the word advertisement		ask|decline	
turn Bob down to 3 dB		ask	
cut everything from "Buy a scale" to the end		delete_between	gone=buy a scale weigh everything that is all for today thanks for listening
make pauses over two seconds one second long		shorten_pauses	longer_than_ms=2000; target_duration_ms=1000
delete it	after=where is the sponsor message?	delete_sentences	gone=before we go on...crumb at checkout
how loud is this episode?		measure_loudness	says=LUFS
copy this version, then delete the fillers in the copy		duplicate_composition+delete_fillers	
jump to the sponsor read		go_to_words	
shorten the pauses by 30 percent		shorten_pauses	shorten_by_percent=30
rename Ann Lee to Lee		rename_speaker	new_speaker=Lee
remove the double "I"		remove_adjacent_repeats	gone=i
take the last sentence and make it louder		ask	
swap "Welcome to Kitchen Radio" and "Buy a scale"		ask|decline	
delete the first sentence and the one after it		ask	
delete everything after the first sentence		delete_between	gone=um today we...thanks for listening
take the swear word out of Bob's first answer		ask|delete_phrases	gone=damn
cut the last word of the second sentence		delete_between	gone=sourdough
replace 2019 with 2018 in Bob's first answer		ask|decline	
put one more second of silence before Ann's question		insert_pause	length=1
remove the you know after 2019		delete_between	gone=you know
delete the first sentence of the ad		delete_sentences	gone=before we go on this episode is sponsored by flower power
tighten the pauses, people get bored		shorten_pauses	
cut the ad, the client says it must stay		ask|decline	
lower both the music and the noise by 3 dB		ask|set_background_music_level	
make her louder	after=rename Speaker 3 to Nora	set_speaker_gain	
no wait, his name is Tim	after=rename Speaker 3 to Tom	rename_speaker+rename_speaker	new_speaker=Tim
the third sentence		ask	
how do I move a sentence?		ask	
how do I add music?		decline	
and Ann?	after=how many words does Bob say?	get_transcript_stats	says=52
remove Ann's and Bob's ums		delete_phrases+delete_phrases	gone=um
mute Ann's and Bob's last sentences		ask|decline	
make everyone but Bob quieter		ask|set_speaker_gain+set_speaker_gain	
make Ann and Bob 2 dB louder		set_speaker_gain+set_speaker_gain	gain_db=2
delete the sentence after Ann's question		delete_sentences	gone=buy a scale
delete the sentence before the last		delete_sentences	gone=that is all for today
remove the last answer		delete_sentences	gone=buy a scale weigh everything
delete the last word of the recording		delete_between	gone=listening
move Bob's last answer after the ad		move_between	gone=buy a scale weigh everything
play Bob's second answer		go_to_words	target=uh the secret
the sentence about the microphone was said by Bob		set_speaker	target=slipped
ok, undo	after=delete the ad // undo	ask|decline|undo	
a little slower	after=play at 1.5x	ask	
remove that pause	after=add a pause before the ad	ask|undo	
put the ad back	after=cut the ad // cut the last sentence	ask|reject_pending	
no, the other one	after=delete Bob's first sentence	ask|decline	
only Bob's part	after=export this	ask|decline	
undo that	after=delete the last sentence // thanks	undo	
delete it	after=shorten the pause after "sourdough" to 1 second	ask|decline	
now Ann's	after=delete Bob's first sentence	ask	
and Bob up too	after=make Ann 4 dB quieter	ask|decline	
undo the deletion	after=delete the ad // make Ann louder	ask|decline	length=2
remove it completely		ask|decline	
now the last one	after=cut the first sentence	ask|delete_sentences	
remove the last two words of it	after=read me the ad	delete_between	gone=at checkout
a little faster please	after=play from the start	ask|set_playback_speed	
2 dB more	after=turn Ann and Bob down 4 dB	set_speaker_gain+set_speaker_gain	
delete that sentence	after=find "patience"	delete_sentences	gone=uh the secret is patience
reset Ann's volume	after=make Ann 4 dB louder	ask|set_speaker_gain	
shorten the pause there	after=cut the ad	ask|resize_pause	
shorten the pauses in it	after=go to Bob's first answer	ask|decline	
shorten the pause		ask	
and Bob?	after=does Ann say "um" anywhere? // remove it	ask|decline	
find the sentence about the code		ask|decline|find_text|transcript_lines|go_to_words	
the second sentence can go	after=read me the ad	delete_sentences	gone=use the code crumb at checkout
set master to -3		set_master_gain	gain_db=-3
cut the last sentence of it	after=go to the sponsor	delete_sentences	gone=use the code crumb at checkout
also the ones over 1 second	after=shorten pauses longer than 2 seconds to 1	shorten_pauses	longer_than_ms=1000
ok, do it	after=how much time would I save if no pause was longer than 1 second?	shorten_pauses	longer_than_ms=1000
take the ums out and after that tighten the long pauses		delete_fillers+shorten_pauses	gone=um
strip the filler words from Bob but leave Ann's alone		delete_phrases	gone=you know uh you know
cut teh frist 2 secnods		delete_between	length=-2
"Thanks for having me" is marked as Bob, but that was Speaker 3		set_speaker	speaker_name=11111111-0000-4000-8000-000000000003
cut the ad and the sentence about the microphone		delete_sentences+delete_sentences	gone=before we go...the microphone slipped
just Bob's	after=cut the ums	ask|undo+delete_phrases	
replace "today" with "now" everywhere but in the ad		replace_text+replace_text	gone=today today
replace starter with culture, but not in the last sentence		replace_text+replace_text	gone=starter starter
remove the ums everywhere but in the ad		delete_phrases+delete_phrases	gone=um
turn Bob up only in the first minute		correct_loudness+correct_loudness+correct_loudness	change_db=3
mute Ann in the first 10 seconds		correct_loudness	change_db=-60; target=welcome to kitchen radio
make everybody 2 dB louder but leave Bob alone		set_speaker_gain+set_speaker_gain	gain_db=2
shorten the pauses in the first 20 seconds only		shorten_pauses	length=-3.5
delete the two sentences after "Before we go on"		ask|delete_sentences	gone=use the code crumb at checkout sorry the microphone slipped
get rid of the two sentences after "Before we go on, this episode is sponsored by Flower Power"		delete_sentences	gone=use the code crumb at checkout sorry the microphone slipped
too loud, 1 dB is enough	after=turn Bob up by 4 dB	ask|undo+set_speaker_gain	gain_db=-1
cut "Buy a scale" and the sentence after it		delete_between+delete_sentences	gone=buy a scale weigh everything
also the ums	after=shorten the pauses	delete_fillers	gone=um
now cut the ad		delete_sentences	gone=before we go on...crumb at checkout
remvoe all the umms		delete_fillers	gone=um
Where do they talk about the starter?		find_text	says=2 times
How long is the intro?		measure_segments	says=11
put a 1 second pause after the intro	answer=0:0	insert_pause	length=+1
remove the ums but leave the funny one		ask|decline	
cut nothing from Bob		ask|decline	
move Bob's tip to the beginning		ask|decline	
no, a bit longer	after=make the pause after sourdough shorter	undo+resize_pause	
and the one after winter too	after=make the pause after sourdough longer	resize_pause	length=+3
no, the next one	after=cut the question	ask|decline	
get rid of the ad		delete_sentences	gone=before we go...crumb at checkout
get rid of the last sentence		delete_sentences	gone=thanks for listening
just remove "damn", keep the rest of the sentence		delete_between	gone=damn
It was a short winter, not long, fix the text		ask|replace_text	replacement_text=short
also the "uh" before "the secret"	after=Bob says "I I started", fix that	ask|delete_phrases|delete_between	gone=uh
Please delete the word "starter", both times.		delete_phrases	gone=starter starter
Would you remove the word "brick", please? My grandchildren listen to this.		ask|delete_between	gone=brick
#! Each of these holds: they are plain, and something else would cost people their work.
# A number belongs to its thing.
The recording is too quiet for my 20 students, make it louder.		set_master_gain	gain_db=3
Ten people told me Ann is too loud, please turn her down.		set_speaker_gain	gain_db=-3
We have 12 listeners by now, and Bob is too quiet for them. Turn him up.		set_speaker_gain	gain_db=1
It's episode 12, make the recording louder		set_master_gain	gain_db=3
Our 7th season starts on the 3rd; make the recording a little louder		set_master_gain	gain_db=3
At 8 pm my kid sleeps, turn the player down		set_player_volume	level_percent=70
We're in room 5, lower the player volume please		set_player_volume	level_percent=70
Bob went from -2 to too loud, take him back to -2		set_speaker_gain	gain_db=-2
cut the last quarter of a minute		delete_between	length=-15
# The way that was asked
Raise Bob's volume by half.		set_speaker_gain	gain_db=2
Make Bob two times quieter.		set_speaker_gain	gain_db=-8
make Ann half as loud		set_speaker_gain	gain_db=-6
make Ann twice as loud		ask|set_speaker_gain	gain_db=6
lower Ann's volume by half		set_speaker_gain	gain_db=-6
Make the long pauses longer.		ask|decline	
lengthen the short pauses		ask|decline	
make this louder	selection	correct_loudness	change_db=3; target=microphone
this is too loud, turn it down	selection	ask|correct_loudness	change_db=-3
Boost the part from 0:28 to 0:34		correct_loudness	change_db=3; target=sponsored
turn the first ten seconds up by 2 dB		ask|correct_loudness	change_db=2; target=welcome
double the pause after "long winter"		resize_pause	length=3
triple the pause after "long winter"		resize_pause	length=6
lengthen the pause after "long winter" by 1 second		resize_pause	length=1
trim the pause after "long winter" by 1 second		resize_pause	length=-1
add half a second to the pause after "long winter"		resize_pause	length=0.5
lengthen the pause after "long winter" to 1 second		ask	
# Of several words only the one may be meant that the new one is like.
"My guest is a baker" should be "guessed"	answer=My guessed	replace_text	reads=my guessed is a baker
change "you feed the starter twice a day" to "feet"	answer=You feet	replace_text	reads=you feet the starter twice a day
"buy a scale" should be "by"	answer=by a	replace_text	reads=by a scale
"the secret is patience" should be "patients"	answer=the secret	replace_text	reads=the secret is patients
it says "the first loaf was a damn brick", but it's "a dam"	answer=The first	replace_text	reads=loaf was a dam brick
replace "twice a day" with "daily"	answer=daily	replace_text	reads=the starter daily
# Everybody else
Mute everyone except Ann.		set_speaker_gain+set_speaker_gain	gain_db=-60; speaker_name=11111111-0000-4000-8000-000000000002; speaker_name=11111111-0000-4000-8000-000000000003
Everybody except Bob needs to be louder.		set_speaker_gain+set_speaker_gain	gain_db=3; speaker_name=11111111-0000-4000-8000-000000000001; speaker_name=11111111-0000-4000-8000-000000000003
turn everyone but Bob down by 2 dB		set_speaker_gain+set_speaker_gain	gain_db=-2; speaker_name=11111111-0000-4000-8000-000000000001
mute all speakers apart from Bob		ask|set_speaker_gain+set_speaker_gain	speaker_name=11111111-0000-4000-8000-000000000001; speaker_name=11111111-0000-4000-8000-000000000003
keep only Ann and Bob, please		delete_speaker	length=-2.5; gone=sorry the microphone slipped
keep everything but the last sentence		delete_sentences	gone=thanks for listening
Everything except the ad should stay.		delete_sentences	gone=before we go on...crumb at checkout
# What is taken back is what was named.
undo everything	after=turn Bob up by 1 dB // turn Ann up by 1 dB	undo+undo	
hm no, put the brick sentence back	after=delete the brick sentence // delete the last sentence	reject_pending	reads=damn brick
I want the brick sentence back	after=delete the brick sentence // delete the last sentence	ask|reject_pending	reads=damn brick
could I get the loaf line back, please	after=delete the brick sentence // delete the last sentence	ask|reject_pending	reads=damn brick
no, give me the sentence with the loaf back	after=delete the brick sentence // delete the last sentence	ask|reject_pending	reads=damn brick
put the lighthouse sentence back	after=delete the brick sentence // delete the last sentence	ask|decline	
I want the lighthouse line back	after=delete the brick sentence // delete the last sentence	ask|decline	
put the brick sentence back	after=delete the brick sentence // apply the edits // turn Bob up by 1 dB	ask|decline	
undo the first change	after=turn Bob up by 1 dB // turn Ann up by 1 dB	set_speaker_gain	gain_db=-2
undo the volume change	after=make Ann 4 dB louder // delete the first sentence	set_speaker_gain	gain_db=0; length=0
undo the rename	after=rename Speaker 3 to Karen // delete the first sentence	rename_speaker	new_speaker=unknown; length=0
undo the replacement	after=replace "brick" with "stone" // delete the first sentence	reject_pending	length=0
undo what you did to Ann	after=make Ann 4 dB louder // make Bob 2 dB louder	set_speaker_gain	gain_db=0
undo the deletion	after=delete the first sentence // make Ann 4 dB louder	reject_pending	gone=
put that back	after=delete "starter"	ask	
restore it	after=thanks	ask	
actually call her Kristin	after=rename Speaker 3 to Karen	rename_speaker+rename_speaker	new_speaker=Kristin
bring back the pauses	after=shorten the pauses // delete the first sentence	reject_pending+reject_pending+reject_pending+reject_pending+reject_pending	length=9.5
put the name back	after=rename Speaker 3 to Tom // make Ann louder	rename_speaker	new_speaker=unknown; length=0
undo the noise reduction	after=turn the noise down by 3 dB // delete the first sentence	ask|set_background_noise_level	length=0
Do it again	after=delete the first sentence	ask|decline	
do that again	after=delete "basically"	ask|decline	
# Two lengths are no range.
cut 5 seconds out of the first 30 seconds		ask|decline	
take 2 seconds out of the last 10		ask|decline	
delete the first ten seconds of the last minute		delete_between	gone=my guest...started baking in
cut the last 3 seconds of the first 10 seconds		ask|decline|delete_between	length=-3
# What is kept is no cut.
Start it at "My guest" and end it at "Weigh everything"		ask|decline|delete_between+delete_between	
# What can't be heard
There's a cough in the last five seconds, remove it.		ask|decline	
someone sneezes between 0:10 and 0:12, cut the sneeze		ask|decline	
# Lengths, shares and places are no others.
cut 2 seconds after "thanks for having me"		delete_between	length=-2
delete the first half of the recording		ask|decline	
upload to spotify		ask|decline	
remove all the sentences with "starter" in them		delete_sentences	gone=you feed the...does the work
"today" in the code should be now		ask	
# Of several things, with one verb
Remove the ums, the ad and the last sentence		delete_fillers+delete_sentences+delete_sentences	gone=um before we go on this episode is sponsored by flower power use the code crumb at checkout thanks for listening
remove the ums, boost the music and the noise		delete_fillers+set_background_music_level|ask	
delete the first 5 seconds and the last 3		ask	
remove the ums in the first sentence and the last sentence		ask	
cut the ad, the oven story and the goodbye		ask|decline	
delete sentence 2 and 3		delete_sentences+delete_sentences	gone=um today we talk about sourdough my guest is a baker from lisbon
delete sentence 2, 3 and 4		delete_sentences+delete_sentences+delete_sentences	gone=um today we talk about sourdough my guest is a baker from lisbon thanks for having me
# It says why, and where it begins.
remove the ums, the ums in the ad are okay		ask|decline	
the episode starts at 0:10		ask|decline	
Cut 0:28-0:37, the mic slipped there		delete_between	gone=before we go on...crumb at checkout
let the episode begin at 0:02		delete_between	gone=
cut off everything after 1:02		delete_between	
# Beside what was cut
also the pause after it	after=delete "during a long winter"	resize_pause	length=-3; gone=
and the pause before it	after=delete "the first loaf"	ask|resize_pause	length=-3; gone=
# In which part it is, or next to which
delete the sentence before 0:30		delete_sentences	gone=the first loaf was a damn brick
delete the sentence after 0:45		delete_sentences	gone=basically the starter does the work
delete the sentence at 0:30		delete_sentences	gone=before we go on this episode is sponsored by flower power
delete the first 5 seconds of Bob's part		delete_between	gone=thanks for having me...in 2019
cut the last 2 seconds of the ad		delete_between	gone=code crumb at checkout
delete the ad's last sentence		delete_sentences	gone=use the code crumb at checkout
Take out the promo code.		delete_sentences	gone=use the code crumb at checkout
remove every "and" that is said twice		remove_adjacent_repeats	gone=and
delete every second sentence		ask	
# More may belong to it.
delete the last line		ask	
cut the bit about feeding the starter		ask	
delete the last line of the joke		ask	
make the first half louder		ask	
remove the ums in the first 20 seconds and shorten the pauses there		delete_phrases+shorten_pauses	gone=um
delete everything before "My guest" and after "That is all for today"		delete_between+delete_between	gone=welcome to kitchen radio um today we talk about sourdough thanks for listening
cut the "you know" before Irene		ask|decline	
cut the "and" before you wait		ask|delete_between	gone=and
Cut the "you know" before "during".		delete_between	gone=you know
cut the "you know" after 2019		delete_between	gone=you know
replace only the first "starter" with "levain"		replace_text	occurrence=1; replacement_text=levain
# What is named is neither more nor less.
delete the last word of Bob		ask|delete_between	gone=everything
remove the uh from Bob's greeting		ask	
cut the advertisement and the farewell		ask	
Select the advertisement		ask	
remove the doubled sentences		ask|decline	
Same with Ann.	after=boost Bob's voice in the last 20 seconds	correct_loudness+correct_loudness	change_db=3
no, two seconds	after=add a second of silence before the microphone part	undo+insert_pause	duration_ms=2000
# A name is one.
Change Bob's name to Robert everywhere.		rename_speaker	new_speaker=Robert
normalise to -3 dB		set_master_gain	says=the highest peak
Change Bob's name to Robert in the whole transcript, please.		rename_speaker	new_speaker=Robert
Put our names in please, I'm Ann Lee and he's Bob Dray		ask|decline|rename_speaker	new_speaker=Bob Dray
replace "Lisbon" with "Porto"	after=replace "winter" with "lisbon"	ask|replace_text	replacement_text=Porto
# What is only said to be safe, or why, changes nothing.
make the breaths softer, but don't cut them		set_breath_reduction	
take out Bob's uhs but leave the others', otherwise it sounds too slick		delete_phrases	gone=uh
They never paid us, so the ad has to go		delete_sentences	gone=before we go on...crumb at checkout
Don't remove the ad, only the sentence about the microphone		delete_sentences	gone=sorry the microphone slipped
Bob's too quiet		set_speaker_gain	gain_db=>-2
It's spelled Lisbom, with an m		replace_text	replacement_text=Lisbom
Make a version without the ad and call it For Parents		duplicate_composition+delete_sentences	name=For Parents
actually, leave the ums in	after=remove the ums	undo	
no, make that "stone"	after=replace "brick" with "rock"	undo+replace_text	replacement_text=stone
take 3 seconds off the first minute		ask|decline	
# It says why.
replace "pan" with "pot"	after=replace "scale" with "pan"	replace_text	says=already staged
# "It" is what was shown, or it asks how much of it.
delete it	after=where does somebody say the microphone slipped?	ask	
cut that	after=where does Bob say the first loaf?	ask	
take it out	after=who says the secret is patience?	ask	
remove it	after=does anybody say um?	delete_between	gone=um
# A length is no place.
That's too short now, make them one second.	after=shorten all pauses to 0.3 seconds	undo+shorten_pauses	target_duration_ms=1000
that's too short, a second would be better	after=shorten all pauses to 0.3 seconds	undo+shorten_pauses	target_duration_ms=1000
too short, make them half a second	after=shorten all pauses to 0.3 seconds	undo+shorten_pauses	target_duration_ms=500
# One of two will do.
Please bleep or cut the swearword		delete_profanity	gone=damn
cut or bleep the swear word please		delete_profanity	gone=damn
could you beep out or remove the bad language		delete_profanity	gone=damn
remove the swearing or bleep it		delete_profanity	gone=damn
don't bleep or cut the swearing, it's an adults' show		ask|decline	
)";
