// Where a network wants a sign-in, it answers with its own page under the names of files, and browsers may keep that for
// months. `theme.js` asks for this when the start fails: such files are fetched anew, and then the page.
const named = document.querySelectorAll("script[src], link:is([rel=modulepreload], [rel=stylesheet])");
const isForeign = async (file, cache) => {
  const { headers } = await fetch(file, { cache });
  return /html/.test(headers.get("Content-Type"));
};
const areMended = await Promise.all(
  Array.from(named, async ({ src, href }) => {
    const file = src || href;
    return (await isForeign(file, "force-cache")) && !(await isForeign(file, "reload"));
  }),
);
if (areMended.includes(true)) location.reload();
