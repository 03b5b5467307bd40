/** Somebody whom cells, comments and mentions name by id. */
export interface Person {
  id: string;
  name: string;
  avatar?: string;
}

let people: readonly Person[] = [];
let current: Person | null = null;
const followers = new Set<() => void>();

/** A list of members with the person at the device in it, first when it lacked them. */
export function withCurrentUser(members: readonly Person[], user: Person | null): readonly Person[] {
  return user && !members.some(({ id }) => id === user.id) ? [user, ...members] : members;
}

const isSamePerson = (a: Person, b: Person | undefined) =>
  a === b || (a.id === b?.id && a.name === b.name && a.avatar === b.avatar);

/**
 * Replaces the one list of people of the interface. While everybody in it stays the same it is the same
 * list, since whatever was computed with names in it holds for one list.
 */
export function setPeople(members: readonly Person[], currentUser: Person | null): void {
  current = currentUser;
  const next = withCurrentUser(members, currentUser);
  if (next.length === people.length && next.every((person, index) => isSamePerson(person, people[index])))
    return;
  people = next;
  // Who sets the list may just be drawing, when nobody else can be drawn anew.
  queueMicrotask(() => {
    for (const follower of followers) follower();
  });
}

/** Calls back after the list of people changed; gives what ends that. */
export function followPeople(follower: () => void): () => void {
  followers.add(follower);
  return () => followers.delete(follower);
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

/** The name of somebody among the given people, such as those of another workspace. */
export function personNameIn(members: readonly Person[], id: string): string {
  return members.find((person) => person.id === id)?.name ?? "Former member";
}

export function personName(id: string): string {
  return personNameIn(people, id);
}

export function personAvatar(id: string): string | undefined {
  return (current?.id === id && current.avatar) || findPerson(id)?.avatar;
}
