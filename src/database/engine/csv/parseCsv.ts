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

const separators = [",", "\t", ";"] as const;
/** Some spreadsheets begin with the sign that separates the fields. */
const namedSeparator = /^"?sep=([,;\t])"?(?:\r\n?|\n)/i;

/**
 * The records of a file by the sign that separates their fields: the one that the file names, else of those that give
 * all records one length the one with most fields. Where records differ, their headings tell.
 */
export function readCsv(text: string): { records: string[][]; separator: Separator } {
  const [line = "", named] = namedSeparator.exec(text) ?? [];
  if (named) {
    const separator = named as Separator;
    return { records: parseCsv(text.slice(line.length), separator), separator };
  }
  let best = { records: [] as string[][], separator: separators[0] as Separator, isEven: false, width: 0 };
  for (const separator of separators) {
    const records = parseCsv(text, separator);
    const width = records[0]?.length ?? 0;
    const isEven = width > 1 && records.every(({ length }) => length === width);
    const isBetter = isEven === best.isEven ? width > best.width : isEven;
    if (isBetter) best = { records, separator, isEven, width };
  }
  return best;
}

/** A field as a CSV file holds it, so that it reads back the same. */
export function csvField(text: string): string {
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
