/** The cells of a CSV text, row by row; rows without any text are left out. */
export function parseCsvRows(text: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let field = "";
  let isQuoted = false;
  const endField = (atLineEnd: boolean) => {
    // Only the last cell of a row can end in the carriage return of a Windows line break.
    row.push(atLineEnd ? field.replace(/\r$/, "") : field);
    field = "";
  };
  const endRow = () => {
    endField(true);
    if (row.some((cell) => cell.trim() !== "")) rows.push(row);
    row = [];
  };

  let at = 0;
  while (at < text.length) {
    // Jumps to the next sign that matters. Within quotes that is only another quote, so commas and
    // line breaks there remain text.
    const stop = isQuoted ? text.indexOf('"', at) : nextSign(text, at);
    const end = stop === -1 ? text.length : stop;
    field += text.slice(at, end);
    at = end + 1;
    const sign = text.charAt(end);
    if (isQuoted) {
      const isDoubled = text.charAt(at) === '"';
      if (isDoubled) {
        field += '"';
        at++;
      } else {
        isQuoted = false;
      }
    } else if (sign === '"') isQuoted = true;
    else if (sign === ",") endField(false);
    else if (sign === "\n") endRow();
  }
  // The last row may lack a line break; empty text adds no row.
  if (field !== "" || row.length > 0) endRow();
  return rows;
}

const signs = /[",\n]/g;

function nextSign(text: string, from: number): number {
  // The shared expression remembers its position, so each search must set it anew.
  signs.lastIndex = from;
  return signs.exec(text)?.index ?? -1;
}
