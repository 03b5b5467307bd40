/** Prints the open row alone: the style sheets leave out the page that holds it. */
export function printRow(): void {
  const { classList } = document.documentElement;
  classList.add("print-row");
  window.addEventListener("afterprint", () => classList.remove("print-row"), { once: true });
  window.print();
}
