/*
 * Builds sample toasts, news items and the texts around them, so that the gallery can show these
 * controls without an application. The values are made anew at each call and wrapped in QVariant
 * for QML; nothing is stored.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QVariantList>

#include "ui_kit/views/feedback/whats_new.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// Records for the controls that show records.
class GallerySamples : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(QVariantList toasts READ toasts CONSTANT)
  Q_PROPERTY(QVariantList news READ news CONSTANT)
  Q_PROPERTY(QVariant newsTexts READ newsTexts CONSTANT)

 public:
  static QVariantList toasts() {
    // The underscore is there because long is a keyword.
    const QString long_ =
        "The connection was lost while the recording was on its way. It goes on by itself as soon as you are "
        "online again.";
    QVariantList toasts;
    // Three toasts for each of four types make twelve: a plain one, one with an action, and one
    // with a title, an action and a long text.
    for (const auto type :
         {OrvoToastType::Success, OrvoToastType::Error, OrvoToastType::Warning, OrvoToastType::Info}) {
      const auto add = [&](const QString& message, const QString& title, const QString& action) {
        ToastNotice notice;
        notice.type = type;
        notice.message = message;
        notice.title = title;
        notice.actionLabel = action;
        toasts << QVariant::fromValue(notice);
      };
      add("Recording moved to Interviews", {}, {});
      add("Recording deleted", {}, "Undo");
      add(long_, "Upload interrupted", "Try again");
    }
    return toasts;
  }
  static QVariantList news() {
    QVariantList items;
    const QString titles[] = {"Longer recordings", "Quieter rooms", "Speakers in one place", "Faster export"};
    // The title is also the id, so no two may be the same. While an item is built, the list's size
    // is its index: index 1, "Quieter rooms", gets the other icon, and index 2, "Speakers in one
    // place", has an empty link.
    for (const QString& title : titles)
      items << QVariant::fromValue(WhatsNewItem{
          .id = title,
          .title = title,
          .body =
              "Recordings of many hours now open at once, and every edit in them is there within a moment.",
          .icon = items.size() == 1 ? "magic_wand" : "sparkle",
          .learnMoreUrl = items.size() == 2 ? "" : "about:blank"});
    return items;
  }
  static QVariant newsTexts() {
    WhatsNewStrings texts;
    texts.title = "What's new";
    texts.subtitle = "A few things that got better in this version.";
    texts.versionLabel = "Version 2.3.0";
    texts.learnMore = "Learn more";
    texts.seeAllChanges = "See all changes";
    texts.done = "Got it";
    texts.caughtUpTitle = "You're all caught up";
    texts.caughtUpBody = "New features will show up here after an update.";
    return QVariant::fromValue(texts);
  }
};
