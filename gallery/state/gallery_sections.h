#pragma once

#include <QtQml/qqmlregistration.h>

#include <QDir>
#include <QObject>

#include "ui_kit/tokens/brand_theme_palette.h"
#include "ui_kit/views/icons/orvo_icon.h"

/// The gallery's sections: every view of this module whose name ends in "Section".
class GallerySections : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(QStringList names READ names CONSTANT)
  Q_PROPERTY(QStringList icons READ icons CONSTANT)
  /// The colour that stands for each palette.
  Q_PROPERTY(QStringList swatches READ swatches CONSTANT)

 public:
  /// "Buttons" for ButtonsSection.qml, in alphabetical order.
  static QStringList names() {
    QStringList names =
        QDir(QStringLiteral(":/qt/qml/Orvo/Gallery")).entryList({QStringLiteral("?*Section.qml")});
    names.removeOne(QStringLiteral("GallerySection.qml"));
    for (QString& name : names) name.chop(11);
    return names;
  }
  static QStringList icons() { return OrvoIcon::names(); }
  static QStringList swatches() {
    QStringList colors;
    for (const BrandThemePalette& palette : BrandThemePalette::all) colors << QColor(palette.swatch).name();
    return colors;
  }
};
