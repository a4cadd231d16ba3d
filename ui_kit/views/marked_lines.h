#pragma once

#include <QColor>
#include <QTextLayout>

#include "ui_kit/tokens/text_styles.h"

/// A few lines of text in which places are marked, cut with an ellipsis. All of it is one layout, so that
/// each script keeps its order; lines begin at the left.
class MarkedLines {
 public:
  struct Piece {
    QString text;
    QColor color = {};
    bool isMarked = false, isBold = false;
  };
  MarkedLines(const QList<Piece>& pieces, const TextStyle& look, int mostLines, double width);

  double height() const { return text_.lineCount() * look_.lineHeight; }
  /// Of the longest line.
  double width() const;
  void draw(QPainter& painter) const;

 private:
  int wrap(double width);

  TextStyle look_;
  int mostLines_;
  QTextLayout text_;
  QList<QPair<int, int>> marks_;  ///< First letter and length.
};
