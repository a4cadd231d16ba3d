#pragma once

#include "backend/assistant/language/wishes.h"

// What most wishes come to: levels are moved, pauses get another length, parts are named.

Read does(const Step& step, const Topic& about = {});
Read toSpeakers(Step step, const Said& said, const Context& context);
/// `side`: on that side of the part, and not to it. Nothing where there is no part
Read toPart(Step step, const std::optional<Target>& part, int side = 0);

Target momentAt(qint64 ms);
/// What is said there, just so
Target wordsThat(const QString& text);
/// Where something is said, or spoken of
Target sentenceAbout(const QString& text, bool isQuoted = false);
/// The same, as it is called there: "the question about bread"
Target partAbout(const QString& text, const Said& said);
/// In which part it is, or next to which: "... in Bob's first answer"
std::optional<Target> limitIn(const Said& said);
/// Keeps it to the part that was named: "... in the first minute". False where that can't be
bool keepWithin(Plan& reading, const Said& said);
Target allBeside(int side, const Target& spot);
/// Where something begins or ends: at words, an advertisement, a time, or what is selected
std::optional<Target> spotIn(const Said& said, const Context& context, bool mayBeLength = true);
/// Whether it says which part it is about, or one is selected
bool namesPart(const Said& said, const Context& context);
/// "Bob's second answer", "from 0:10 to 0:20", "this"
std::optional<Target> partIn(const Said& said, const Context& context);

/// The latest change of what is named, "the volume change", or the one at a `place`: "the last but one"
Read undoNamed(Thing thing, const QString& who, int place, const Context& context);
/// Below 0 where a part shall be quieter; 0: even
int levelWay(const Said& said);
/// `sign` is below 0 where there shall be less of it.
Read levelled(Level level, int sign, const Said& said, const Context& context);
/// "Make that pause 2 seconds", "the pause here"
bool isAboutOne(const Said& said);
/// `areCapped`: none is longer then.
Read pausesShortened(bool areCapped, const Said& said, const Context& context);
Read pauseResized(int side, const Said& said, const Context& context);
Read paced(int sign, const Said& said, const Context& context);
/// A bit more, or less, of what was done last
Read further(int way, const Said& said, const Context& context);
