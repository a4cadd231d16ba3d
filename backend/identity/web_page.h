#pragma once

#include <httplib.h>

#include <QString>

/// Answers with a page that looks like the application: its mark, a title, and below it `body`, which is
/// HTML.
void answerPage(httplib::Response& response, const QString& title, const QString& body);
