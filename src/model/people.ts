/** Somebody whom cells, comments and mentions name by id. */
export interface Person {
  id: string;
  name: string;
  avatar?: string;
}

let members: readonly Person[] = [];
/** Whom a page of another workspace names, while it is on screen. */
let named: readonly Person[] | null = null;
let people: readonly Person[] = [];
let current: Person | null = null;
const followers = new Set<() => void>();

/** A list of members with the person at the device in it, first when it lacked them. */
export function withCurrentUser(members: readonly Person[], user: Person | null): readonly Person[] {
  return user && !members.some(({ id }) => id === user.id) ? [user, ...members] : members;
}

const isSamePerson = (a: Person, b: Person | undefined) =>
  a === b || (a.id === b?.id && a.name === b.name && a.avatar === b.avatar);

/** While everybody in a list stays the same it is the same list: what was computed with its names holds for it. */
const keptList = (before: readonly Person[], next: readonly Person[]) =>
  next.length === before.length && next.every((person, index) => isSamePerson(person, before[index]))
    ? before
    : next;

/** Replaces the members of the open workspace. */
export function setPeople(list: readonly Person[], currentUser: Person | null): void {
  current = currentUser;
  members = keptList(members, withCurrentUser(list, currentUser));
  chooseList();
}

/** Lets the people whom a page of another workspace names stand in for the members, until it gets null. */
export function setNamedPeople(list: readonly Person[] | null): void {
  named = list;
  chooseList();
}

/** Whether the people on screen are those of another workspace. */
export const seesOtherWorkspace = () => named !== null;

function chooseList(): void {
  const next = keptList(people, named ? withCurrentUser(named, current) : members);
  if (next === people) return;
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

/** The one list of people for everything on screen. */
export const getPeople = (): readonly Person[] => people;
/** The people of the open workspace, whatever is on screen. */
export const getMembers = (): readonly Person[] => members;
export const currentUser = (): Person | null => current;
export const currentUserId = (): string | undefined => current?.id;

const findPerson = (id: string) => people.find((person) => person.id === id);

/** Files bring names where cells have ids, which are small letters and digits. */
export const isWrittenName = (id: string): boolean => /[^a-z\d_-]/.test(id);

/** The name of somebody among the given people, such as those of another workspace. */
export function personNameIn(members: readonly Person[], id: string): string {
  return members.find((person) => person.id === id)?.name ?? (isWrittenName(id) ? id : "Former member");
}

export function personName(id: string): string {
  return personNameIn(people, id);
}

export function personAvatar(id: string): string | undefined {
  return (current?.id === id && current.avatar) || findPerson(id)?.avatar;
}
