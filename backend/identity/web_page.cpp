#include "backend/identity/web_page.h"

namespace {

const QString frame = QStringLiteral(R"(<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>%1 – Tambrel Studio</title>
<style>
:root{color-scheme:light dark;--back:#fefefe;--text:#121212;--soft:#767676;--line:#d4d4d8;--wrong:#b7353a}
@media(prefers-color-scheme:dark){
:root{--back:#121212;--text:#e8e8ec;--soft:#a3a4a8;--line:#424246;--wrong:#ff8a8e}}
body{font:14px/1.45 "Noto Sans",sans-serif;max-width:22em;margin:14vh auto 2em;padding:0 1em;
background:var(--back);color:var(--text);text-align:center}
svg{width:64px;height:64px}h1{font-size:24px;font-weight:400;margin:1em 0 .5em}
p{color:var(--soft)}.problem{color:var(--wrong)}a{color:var(--text)}
code{white-space:nowrap}
ol,ul{text-align:left;padding:0 0 0 1.5em}li{margin:.7em 0}
label{display:block;margin:1em 0;text-align:left;color:var(--soft)}
input{display:block;box-sizing:border-box;width:100%;margin-top:.3em;padding:.75em .85em;font:inherit;
color:var(--text);background:none;border:1px solid var(--line);border-radius:8px}
input:focus{outline:2px solid #3c89e6;outline-offset:-1px}
button,.button{display:block;box-sizing:border-box;width:100%;margin:1.7em 0;padding:.85em;font:inherit;
font-weight:600;color:#fefefe;background:#3c89e6;border:0;border-radius:2em;text-decoration:none;cursor:pointer}
button:hover,.button:hover{background:#3379cc}
</style>
<svg viewBox="0 0 80 80" fill="none" stroke="currentColor" stroke-width="6" stroke-linecap="round" aria-hidden="true">
<path d="M70.38 27.11A33 33 0 0 1 27.11 70.38M9.62 52.89A33 33 0 0 1 52.89 9.62"/>
<path stroke-width="7" d="M25.5 34v12M40 25.5v29M54.5 34v12"/>
<path stroke-width="9.5" d="M63.33 16.67h0M16.67 63.33h0"/></svg>
<h1>%1</h1>%2</html>)");

}  // namespace

void answerPage(httplib::Response& response, const QString& title, const QString& body) {
  // No other page may lay itself over this one.
  response.set_header("X-Frame-Options", "DENY");
  response.set_header("Content-Security-Policy", "frame-ancestors 'none'");
  response.set_content(frame.arg(title.toHtmlEscaped(), body).toStdString(), "text/html; charset=utf-8");
}
