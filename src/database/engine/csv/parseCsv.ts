const plainTexts = { ",": /[^",\r\n]+/y, ";": /[^";\r\n]+/y, "\t": /[^"\t\r\n]+/y };
const lineEnd = /\r\n?|\n/y;

/** What stands between the fields: where commas stand before decimals, spreadsheets write another sign. */
type Separator = keyof typeof plainTexts;

/**
 * Reads a CSV text as records of fields. Quotes may stand anywhere in a field, lines end in any manner, and
 * records without anything in them are left out.
 */
export function parseCsv(text: string, separator: Separator = ","): string[][] {
  const records: string[][] = [];
  let record: string[] = [];
  let field = "";
  let place = 0;

  /** Takes a piece of the text when it stands at the present place. */
  const take = (pattern: RegExp): string => {
    pattern.lastIndex = place;
    const piece = pattern.exec(text)?.[0] ?? "";
    place += piece.length;
    return piece;
  };
  const endField = () => {
    record.push(field);
    field = "";
  };
  const endRecord = () => {
    endField();
    if (record.some((one) => one.trim() !== "")) records.push(record);
    record = [];
  };
  /** Adds what stands between quotes, or all the rest when they are not closed. */
  const takeQuoted = () => {
    for (;;) {
      const end = text.indexOf('"', place);
      field += text.slice(place, end === -1 ? undefined : end);
      place = end === -1 ? text.length : end + 1;
      if (text[place] !== '"') return;
      // Two of them stand for one.
      field += '"';
      place++;
    }
  };

  while (place < text.length) {
    field += take(plainTexts[separator]);
    if (take(lineEnd)) endRecord();
    else if (text[place] === '"') {
      place++;
      takeQuoted();
    } else if (text[place] === separator) {
      place++;
      endField();
    }
  }
  if (field !== "" || record.length > 0) endRecord();
  return records;
}

/** The records of a file by the sign that separates its headings: a comma, unless only another one does. */
export function readCsv(text: string): { records: string[][]; separator: Separator } {
  const records = parseCsv(text);
  if (records[0]?.length === 1) {
    for (const separator of ["\t", ";"] as const) {
      const others = parseCsv(text, separator);
      if ((others[0]?.length ?? 0) > 1) return { records: others, separator };
    }
  }
  return { records, separator: "," };
}

/** A field as a CSV file holds it, so that it reads back the same. */
export function csvField(text: string): string {
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
