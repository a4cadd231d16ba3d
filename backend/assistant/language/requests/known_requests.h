#pragma once

#include <functional>

#include "backend/assistant/language/clauses/clause.h"

/// What one clause of a request means.
struct Reading {
  QList<Step> steps = {};
  /// It isn't complete. Requests in it are for this clause alone; "{}" stands for the clause as it is.
  std::optional<Question> question = {};
  QString refusal = {};       ///< Why nobody here can do it.
  bool fits = true;           ///< False: the words only look like this request.
  bool isCorrection = false;  ///< It names what is wrong and what is right, so that it may be a statement.
  bool isRemark = false;      ///< "Bob is too quiet": its steps count only when nothing else is asked for.
  Subject subject = {};
  std::optional<Target> sparedPart = {};  ///< Of what was asked for before, this is to stay.
  bool isAnswer = false;                  ///< Its steps answer a question, too.
  bool isOnCopy = false;                  ///< All that is asked for is done to a copy.
};

/// Something that can be asked for, with the ways to say it.
struct KnownRequest {
  QByteArray example;  ///< Understood as it stands.
  std::vector<Pattern> patterns;
  std::function<Reading(const Match&)> read;
};

const std::vector<KnownRequest>& knownRequests();
