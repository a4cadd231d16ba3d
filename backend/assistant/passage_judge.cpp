#include "backend/assistant/passage_judge.h"

#include <QDataStream>

/// What `learn_passages` has written. The linker calls it so.
extern "C" const char _binary_learned_passages_start[], _binary_learned_passages_end[];

const PassageJudge& passageJudge() {
  static const PassageJudge judge = PassageJudge::readFrom(QByteArray(
      _binary_learned_passages_start, _binary_learned_passages_end - _binary_learned_passages_start));
  return judge;
}
