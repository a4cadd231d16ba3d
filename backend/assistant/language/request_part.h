#pragma once

#include "backend/assistant/language/limits.h"
#include "backend/assistant/language/requests/known_requests.h"

/// One clause of a request as it was understood.
struct Part {
  int begin = 0;
  int end = 0;
  Reading reading;
  bool isBackground = false;
  bool isTalk = false;  ///< Nobody knows what it says.
  std::optional<Limit> limit = {};
  const KnownRequest* known = nullptr;
  const KnownRequest* other = nullptr;  ///< Another edit that the same words ask for as well.
  bool isTopic = false;                 ///< "The breaths, ...": it says nothing until somebody takes it up.
  int verbAt = -1;                      ///< Without a verb of its own it does what the part before does.
};

/// Whether it edits, or asks for something that an edit needs.
bool changesSomething(const Reading& reading);
/// Whether it is for all places, or for the whole sound.
bool isOfAll(const Reading& reading);
bool makesVersion(const Step& step);
bool isSame(const Step& one, const Step& other);
/// "Speaker 3 is too loud and his name is Tim" asks for more than a name.
bool complainsOfLoudness(const Grammar& grammar, int begin, int end);
