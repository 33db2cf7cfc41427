/** Goes into the page that is printed, which has neither our tokens nor our styles. */
export const PRINT_STYLESHEET = `
@page { size: A4; margin: 20mm 20mm 22mm 25mm; }
html { height: 100%; }
body { position: relative; box-sizing: border-box; min-height: 99%; margin: 0; padding: 0 1px 16mm 0; font: 10.5pt/1.45 Inter, 'Segoe UI', Arial, sans-serif; color: #16181d; }

header.lh { display: flex; justify-content: space-between; gap: 16px; box-sizing: border-box; min-height: 32mm; padding-top: 6px; border-top: 3px solid #16181d; }
.lh b, .lh strong { display: block; font-size: 16pt; font-weight: 700; }
.lh small, .lh .contact { font-size: 8pt; color: #636875; text-align: right; }

/* The window of an envelope shows 45 to 90 mm from the top, up to 105 mm from the left (DIN 5008, form B): six lines below the firm's own address, which may take two. */
.addr { display: flex; justify-content: space-between; align-items: flex-start; gap: 20mm; min-height: 38mm; }
.addr:first-child { padding-top: 32mm; }
.addr > div { flex: none; width: 80mm; overflow-wrap: break-word; }
.addr .ret { display: block; margin-bottom: 4px; border-bottom: 1px solid #d8dae0; font-size: 7pt; color: #636875; }
.addr p { margin: 0; line-height: 1.2; }
.addr dl { display: grid; grid-template-columns: auto auto; align-items: baseline; gap: 2px 12px; margin: 0; }
.addr dt { font-size: 8pt; color: #636875; white-space: nowrap; }
.addr dd { margin: 0; font-size: 9.5pt; overflow-wrap: anywhere; }
.date { margin: 6mm 0 4mm; text-align: right; }
.subject { margin: 0 0 6mm; font-size: 11pt; }

h1, h2, h3 { break-after: avoid; }
main { overflow-wrap: break-word; }
main :is(h1, h2, h3) { margin: 12pt 0 6pt; line-height: 1.25; }
main h1 { font-size: 15pt; }
main h2 { font-size: 12.5pt; }
main h3 { font-size: 11pt; }
p, ul, ol { margin: 0 0 6pt; }
main p { white-space: pre-wrap; }
main p:empty::before { content: '\\a0'; }
ul, ol { padding-left: 1.5em; }
li p, td p, th p { margin-bottom: 2pt; }
ul[data-type='taskList'] { padding-left: 0.2em; list-style: none; }
ul[data-type='taskList'] > li { display: flex; gap: 6px; }
ul[data-type='taskList'] > li > label { flex: none; }
blockquote { margin: 6pt 0; padding-left: 12pt; border-left: 3px solid #d8dae0; color: #3f434d; }
pre { padding: 8pt; background: #f3f4f6; white-space: pre-wrap; }
pre, code { font: 9pt Consolas, monospace; }

table { width: 100%; margin: 6pt 0; border-collapse: collapse; }
tr { break-inside: avoid; }
th, td { padding: 4pt 6pt; border-bottom: 1px solid #d8dae0; text-align: left; vertical-align: top; }
th { border-bottom: 1.5px solid #16181d; }
.pos td { white-space: pre-line; }
.pos tr > :first-child { width: 1%; padding-left: 0; }
.pos tr > :last-child, .sums td.r { padding-right: 0; }
.pos .r, .sums .r { text-align: right; white-space: nowrap; font-variant-numeric: tabular-nums; }
.sums { width: auto; min-width: 60%; margin: 0 0 12pt auto; break-inside: avoid; }
.sums td { padding: 2pt 12pt 2pt 0; border-bottom: 0; }
.sums .total td { border-top: 1.5px solid #16181d; font-weight: 700; }

img { display: block; max-width: 100%; margin-bottom: 6pt; }
img[data-align='center'] { margin-inline: auto; }
img[data-align='right'] { margin-left: auto; }
a { color: #1d4ed8; }
hr { margin: 12pt 0; border: 0; border-top: 1px solid #d8dae0; }
mark { background: #ffd23f; color: inherit; }
mark, pre { -webkit-print-color-adjust: exact; print-color-adjust: exact; }
.ed-comment { background: none; }

/* Fixed, it comes again on every page. */
.watermark { position: fixed; top: 45%; left: 0; right: 0; font-size: 84pt; font-weight: 700; text-align: center; color: #16181d; opacity: 0.12; rotate: -45deg; pointer-events: none; }

footer { position: absolute; right: 0; bottom: 0; left: 0; padding-top: 4px; border-top: 1px solid #d8dae0; font-size: 7.5pt; color: #636875; }
`
