import { html, type Piece } from '@/lib/base/html';

/** Nobody between keeps a copy, and a link on the page tells no other site where it stood. */
export const PRIVATE = {
  'cache-control': 'no-store',
  'referrer-policy': 'no-referrer',
  'x-content-type-options': 'nosniff',
  'content-security-policy':
    "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
};

/** A page for any browser: it works on any phone, without the app and without scripts. `head` goes before its title. */
export const page = (title: string, body: Piece, head?: Piece) =>
  html`<!doctype html>
    <html lang="en-GB">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <meta name="robots" content="noindex" />
        <meta name="referrer" content="no-referrer" />
        ${head}
        <title>${title}</title>
        <style>
          body {
            max-width: 36rem;
            margin: 0 auto;
            padding: 1rem;
            font:
              1.125rem/1.45 system-ui,
              sans-serif;
            color: #111;
            background: #f7f7f4;
            overflow-wrap: anywhere;
          }
          header,
          .ref {
            color: #6b6e66;
          }
          h1 {
            margin: 0.25rem 0;
            font-size: 1.75rem;
            line-height: 1.2;
          }
          h2 {
            margin: 0 0 0.25rem;
            font-size: 1.125rem;
          }
          p {
            margin: 0.25rem 0;
            white-space: pre-line;
          }
          section,
          img {
            margin: 1rem 0;
          }
          img {
            display: block;
            width: 100%;
            border-radius: 12px;
          }
          a {
            display: inline-block;
            padding: 0.5rem 0;
            font-weight: 700;
            color: #111;
          }
          .hazard {
            font-weight: 700;
            color: #b23a0c;
          }
          .rules,
          .answered {
            padding: 0.75rem 1rem;
            border-radius: 12px;
            background: #fff1d6;
          }
          .answered {
            margin: 0.75rem 0;
            background: #e3f3e4;
          }
          form {
            margin-top: 1.5rem;
            padding-top: 1rem;
            border-top: 1px solid #e4e5e0;
          }
          textarea,
          button {
            box-sizing: border-box;
            width: 100%;
            margin: 0.25rem 0 0.75rem;
            padding: 0.9rem;
            font: inherit;
            border: 1px solid #6b6e66;
            border-radius: 12px;
          }
          button {
            margin: 0 0 0.75rem;
            font-weight: 700;
            color: #fff;
            background: #111;
          }
        </style>
      </head>
      <body>
        <header>${title}</header>
        ${body}
      </body>
    </html>`.markup;
