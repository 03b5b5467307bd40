/*
 * Builds the mails that accounts and invitations send, each as a plain Mail object in Arabic or
 * English; nothing here sends anything. An exported function takes the receiver's details and,
 * where there is one, a finished link or code, picks the wording by lang, and hands address,
 * subject and paragraphs to write. Names that people chose go through nameInMail first, in
 * subjects as well as in texts. Links and codes are put in unchanged, as paragraphs of their own.
 */
import type { Role } from "../../src/api/contract/records.ts";
import type { Mail } from "../frame/mails.ts";
import type { UserRow } from "./users.ts";

type MailLanguage = UserRow["lang"];
type Receiver = Pick<UserRow, "email" | "name" | "lang">;

/**
 * Joins the paragraphs with an empty line between them and ends the text with one line break, so
 * paragraphs must not bring line breaks of their own.
 */
function write(to: string, subject: string, paragraphs: string[]): Mail {
  return { to, subject, text: `${paragraphs.join("\n\n")}\n` };
}

/**
 * A name as mails carry it: on one line, without characters that turn the text after it around, and with
 * nothing that mail programs make a link of. Anybody can have a mail sent to a stranger, and the name must
 * not become a message of its own.
 */
function nameInMail(name: string): string {
  return name
    .replace(/[\u202a-\u202e\u2066-\u2069]/g, "")
    .replace(/[\s\p{Cc}]+/gu, " ")
    .replace(/[.:\u3002\uff0e\uff61](?=[\p{L}/])/gu, "$& ");
}

/**
 * The link must not go through nameInMail, which would put a space after "https:" and break it.
 * The 7 days are mere wording: whoever changes how long such links hold has to change both
 * languages.
 */
export function confirmationMail({ email, name, lang }: Receiver, link: string): Mail {
  return lang === "ar"
    ? write(email, "أكّد عنوان بريدك الإلكتروني", [
        `مرحباً ${nameInMail(name)}،`,
        "افتح هذا الرابط لتأكيد أن هذا العنوان لك:",
        link,
        "يبقى الرابط صالحاً 7 أيام. إن لم تُنشئ حساباً في Ruvel فتجاهل هذه الرسالة.",
      ])
    : write(email, "Confirm your email address", [
        `Hello ${nameInMail(name)},`,
        "Open this link to confirm that this address is yours:",
        link,
        "The link works for 7 days. If you did not create a Ruvel account, ignore this mail.",
      ]);
}

/** Goes to the address that an account is to have. */
export function newAddressMail({ email, name, lang }: Receiver, link: string): Mail {
  // The email passed in has to be the new address, not the one that the account still has.
  return lang === "ar"
    ? write(email, "أكّد عنوان بريدك الإلكتروني الجديد", [
        `مرحباً ${nameInMail(name)}،`,
        "افتح هذا الرابط وأنت مسجّل الدخول إلى Ruvel ليصبح هذا العنوان عنوان حسابك:",
        link,
        "يبقى الرابط صالحاً 7 أيام. إن لم تطلبه فتجاهل هذه الرسالة.",
      ])
    : write(email, "Confirm your new email address", [
        `Hello ${nameInMail(name)},`,
        "Open this link while you are signed in to Ruvel, and your account gets this address:",
        link,
        "The link works for 7 days. If you did not ask for it, ignore this mail.",
      ]);
}

/** Goes to the address that the account keeps until then. */
export function addressAskedForMail({ email, name, lang }: Receiver): Mail {
  // Takes no link on purpose of the wording: the text says that the link went to the other
  // address, and that a new password ends it.
  return lang === "ar"
    ? write(email, "طُلب تغيير عنوان بريدك الإلكتروني", [
        `مرحباً ${nameInMail(name)}،`,
        "طُلب لحسابك في Ruvel عنوان بريد إلكتروني آخر. يبقى هذا العنوان لحسابك إلى أن يُفتح الرابط الذي أرسلناه إلى العنوان الجديد.",
        "إن لم تطلب ذلك فاختر كلمة مرور جديدة فوراً، فيبطل ذلك الرابط.",
      ])
    : write(email, "Another email address was asked for", [
        `Hello ${nameInMail(name)},`,
        "Somebody asked for another email address for your Ruvel account. Your account keeps this one until the link that we sent to the new address is opened.",
        "If it was not you, choose a new password at once: it ends that link.",
      ]);
}

/**
 * Both promises, one use and one hour, are held to by the test of forgotten passwords in
 * accounts.test.ts.
 */
export function passwordMail({ email, name, lang }: Receiver, link: string): Mail {
  return lang === "ar"
    ? write(email, "اختر كلمة مرور جديدة", [
        `مرحباً ${nameInMail(name)}،`,
        "افتح هذا الرابط لاختيار كلمة مرور جديدة لحسابك في Ruvel:",
        link,
        "يعمل الرابط مرة واحدة خلال ساعة. إن لم تطلبه فتجاهل هذه الرسالة، وتبقى كلمة مرورك كما هي.",
      ])
    : write(email, "Choose a new password", [
        `Hello ${nameInMail(name)},`,
        "Open this link to choose a new password for your Ruvel account:",
        link,
        "The link works once, within an hour. If you did not ask for it, ignore this mail: your password stays as it is.",
      ]);
}

/** Goes to the address that an account had until now. */
export function addressChangedMail({ email, name, lang }: Receiver): Mail {
  return lang === "ar"
    ? write(email, "تغيّر عنوان بريدك الإلكتروني", [
        `مرحباً ${nameInMail(name)}،`,
        "أصبح لحسابك في Ruvel عنوان بريد إلكتروني آخر، ولم يعد هذا العنوان مرتبطاً به.",
        "إن لم تغيّره أنت فاكتب فوراً إلى من يدير خادمك.",
      ])
    : write(email, "Your email address was changed", [
        `Hello ${nameInMail(name)},`,
        "Your Ruvel account now has another email address; this one no longer belongs to it.",
        "If you did not change it, write to whoever runs your server at once.",
      ]);
}

export function notesCodeMail({ email, name, lang }: Receiver, code: string): Mail {
  return lang === "ar"
    ? write(email, "رمز كلمة مرور ملاحظاتك", [
        `مرحباً ${nameInMail(name)}،`,
        "اكتب هذا الرمز في Ruvel لاختيار كلمة مرور جديدة لملاحظاتك:",
        code,
        "يبقى الرمز صالحاً ساعة واحدة. لا تُعطه لأحد.",
      ])
    : write(email, "Code for your notes password", [
        `Hello ${nameInMail(name)},`,
        "Type this code into Ruvel to choose a new notes password:",
        code,
        "The code works for one hour. Give it to nobody.",
      ]);
}

/**
 * The Record type makes the compiler ask for a word for every role in both languages. The Arabic
 * words stand in the accusative, as the sentence in invitationMail needs them, so they do not
 * serve as labels elsewhere.
 */
const roleNames: Record<MailLanguage, Record<Role, string>> = {
  en: { owner: "owner", admin: "admin", member: "member", viewer: "viewer" },
  ar: { owner: "مالكاً", admin: "مشرفاً", member: "عضواً", viewer: "مشاهداً" },
};

export interface InvitationDetails {
  to: string;
  lang: MailLanguage;
  invitedBy: string;
  teamName: string;
  role: Role;
  link: string;
}

/**
 * Collecting invitedBy and teamName in names keeps the raw values apart, so that the plain
 * variable names below hold only the cleaned ones.
 */
export function invitationMail({ to, lang, role, link, ...names }: InvitationDetails): Mail {
  const roleName = roleNames[lang][role];
  const invitedBy = nameInMail(names.invitedBy);
  const teamName = nameInMail(names.teamName);
  // The English article follows the first letter of the role: "an owner" and "an admin", but "a
  // member" and "a viewer".
  return lang === "ar"
    ? write(to, `دعوة من ${invitedBy} إلى «${teamName}»`, [
        `يدعوك ${invitedBy} إلى مساحة العمل «${teamName}» في Ruvel لتكون ${roleName} فيها.`,
        "افتح هذا الرابط للانضمام:",
        link,
        "يعمل الرابط مرة واحدة خلال 7 أيام.",
      ])
    : write(to, `${invitedBy} invites you to “${teamName}”`, [
        `${invitedBy} invites you to the Ruvel workspace “${teamName}” as ${/^[aeiou]/.test(roleName) ? "an" : "a"} ${roleName}.`,
        "Open this link to join:",
        link,
        "The link works once, within 7 days.",
      ]);
}

export type PageInvitation = Omit<InvitationDetails, "role" | "teamName"> & { pageTitle: string };

export function pageInvitationMail({ to, lang, link, ...names }: PageInvitation): Mail {
  const invitedBy = nameInMail(names.invitedBy);
  // An empty title, or one of nothing but direction marks, comes out empty and gets the wording
  // for untitled pages.
  const title = nameInMail(names.pageTitle) || (lang === "ar" ? "بلا عنوان" : "Untitled");
  return lang === "ar"
    ? write(to, `يشارك معك ${invitedBy} صفحة «${title}»`, [
        `يشارك معك ${invitedBy} صفحة «${title}» في Ruvel.`,
        "افتح هذا الرابط وسجّل الدخول بهذا العنوان:",
        link,
        "تجد الصفحة بعد ذلك ضمن «مشتركة معي».",
      ])
    : write(to, `${invitedBy} shares “${title}” with you`, [
        `${invitedBy} shares the Ruvel page “${title}” with you.`,
        "Open this link and sign in with this address:",
        link,
        "Afterwards you find the page under Shared with me.",
      ]);
}
