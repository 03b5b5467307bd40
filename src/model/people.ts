/** Somebody whom cells, comments and mentions name by id. */
export interface Person {
  id: string;
  name: string;
  avatar?: string;
}

let people: readonly Person[] = [];
let current: Person | null = null;

/** Replaces the one list of people; the signed-in person stands in it, first when it lacked them. */
export function setPeople(members: readonly Person[], currentUser: Person | null): void {
  current = currentUser;
  const isListed = members.some((person) => person.id === currentUser?.id);
  people = currentUser && !isListed ? [currentUser, ...members] : members;
}

/** Begins the addresses of pictures that the server names by their path alone. */
let pictureServer = "";
export function setPictureServer(address: string): void {
  pictureServer = address;
}
export const pictureAddress = (avatar: string) => (avatar.startsWith("/") ? pictureServer + avatar : avatar);

export const getPeople = (): readonly Person[] => people;
export const currentUser = (): Person | null => current;
export const currentUserId = (): string | undefined => current?.id;

const findPerson = (id: string) => people.find((person) => person.id === id);

export function personName(id: string): string {
  return findPerson(id)?.name ?? "Former member";
}

export function personAvatar(id: string): string | undefined {
  return (current?.id === id && current.avatar) || findPerson(id)?.avatar;
}
