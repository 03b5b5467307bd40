/*
 * The published whiteboard editor keeps its list of fonts to itself, and it takes the whole window for its own.
 * These edits of its code fit it in. They are written for its version 0.18.1.
 */

interface Edit {
  purpose: string;
  file: string;
  find: RegExp;
  replace: string;
}

/** Text in the hand-drawn font goes on in this one where it is Arabic. */
const arabicFace = {
  uri: "./fonts/Arabic/Marhey-Arabic.woff2",
  descriptors: {
    unicodeRange:
      "U+0600-06FF,U+0750-077F,U+0870-0891,U+0897-08E1,U+08E3-08FF,U+200C-200E,U+2010-2011,U+204F,U+2E41,U+FB50-FDFF,U+FE70-FE74,U+FE76-FEFC",
  },
};

const editorEdits: readonly Edit[] = [
  {
    purpose: "draw Arabic by hand, where the editor has a font for Chinese, Japanese and Korean",
    file: "chunk-K2UTITRG.js",
    find: /("Virgil",\.\.\.[\w$]+\),[\w$]+\([\w$]+,)\.\.\.[\w$]+\)/g,
    replace: `$1${JSON.stringify(arabicFace).replaceAll("$", "$$$$")})`,
  },
  {
    purpose: "carry that font in pictures of drawings with Arabic texts",
    file: "chunk-K2UTITRG.js",
    find: /(getCharacters\([\w$]+,[\w$]+\);if\()([\w$]+\(([\w$]+)\))(\)\{let )/g,
    replace: "$1$2||/\\p{Script=Arabic}/u.test($3)$4",
  },
  {
    purpose: "take fonts from the folder of the add-on alone, and never from a stranger's server",
    file: "chunk-K2UTITRG.js",
    find: /return ([\w$]+)\.push\(new URL\([\w$]+,[\w$]+\.ASSETS_FALLBACK_URL\)\),\1\}/g,
    replace: "return $1}",
  },
  {
    purpose: "carry whole fonts in pictures, since cutting them takes code that the page's rules refuse",
    file: "chunk-K2UTITRG.js",
    find: /(let ([\w$]+)=await this\.fetchFont\([\w$]+\);return )await [\w$]+\(\2,[\w$]+\)/g,
    replace:
      '$1await new Promise(done=>{let reader=new FileReader;reader.onload=()=>done(reader.result);reader.readAsDataURL(new Blob([$2],{type:"font/woff2"}))})',
  },
  {
    purpose: "leave the language and the direction of the page alone",
    file: "index.js",
    find: /document\.documentElement\.dir=([\w$]+)\.rtl\?"rtl":"ltr",document\.documentElement\.lang=\1\.code,/g,
    replace: "",
  },
  {
    // The dialog needs something that takes the focus: without it Escape and the arrows do nothing there.
    purpose: "leave the pages of its maker out of the help",
    file: "index.js",
    find: /\(\)=>([\w$]+)(\("div",\{)(className:"HelpDialog__header")/g,
    replace: '()=>$1$2tabIndex:0,style:{outline:"none"}})||$1$2$3',
  },
  {
    purpose: "leave the maker's libraries out of the own one",
    file: "index.js",
    find: /return ([\w$]+\("a",\{className:"library-menu-browse-button")/g,
    replace: "return null&&$1",
  },
  {
    purpose: "bring only the languages of the interface",
    file: "index.js",
    find: /("\.\/locales\/ar-SA\.json":\(\)=>import\("[^"]+"\),).*?("\.\/locales\/en\.json":\(\)=>import\("[^"]+"\)),.*?\}\)/g,
    replace: "$1$2})",
  },
];

/** The code of one of the editor's files as the add-on needs it. It throws where an edit finds no place. */
export function editEditor(file: string, code: string): string {
  let edited = code;
  for (const { purpose, find, replace } of editorEdits.filter((edit) => edit.file === file)) {
    const places = edited.match(find)?.length ?? 0;
    if (places !== 1) throw new Error(`The whiteboard editor has ${places} places to ${purpose}`);
    edited = edited.replace(find, replace);
  }
  return edited;
}
