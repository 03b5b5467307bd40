/** The page on which people allow apps outside: no dialog of the account lies over it, they wait for the next one. */
export const isConsentPage = (): boolean => window.location.pathname === "/oauth/authorize";
