/** Without a pointer that hovers, a field that takes the focus brings a keyboard over half of a menu. */
export const isByFinger = (): boolean => matchMedia("(hover: none)").matches;
