/*
 * The server sees the password of an account at each sign-in, so it must not become the notes password, too. What was
 * typed is remembered for that alone, in memory, and not for long.
 */

const rememberedMs = 30 * 60_000;
let typed: string | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

export function rememberTypedPassword(password: string): void {
  typed = password;
  clearTimeout(timer);
  timer = setTimeout(() => {
    typed = null;
  }, rememberedMs);
}

/** Whether somebody just typed this for an account. */
export const isAccountPassword = (password: string): boolean => typed !== null && typed === password;
