/**
 * Holds the words of a sample project tracker in two languages and builds from them the plan of
 * its databases and dashboard. `trackerPlan` picks one language, derives the task rows from the
 * lists and the current day, and sets them into a fixed structure. Columns are referred to by
 * their visible names, so the same text entry serves as column title, row key and target of
 * rollups, formula, filter and charts. Both languages therefore need the same keys, and lists of
 * the same length and order.
 */
const texts = {
  en: {
    title: "Project tracker",
    intro: "Every project with its tasks. **Open a project** to write notes in it.",
    projects: "Projects",
    tasks: "Tasks",
    name: "Name",
    client: "Client",
    budget: "Budget",
    task: "Task",
    status: "Status",
    due: "Due",
    hours: "Hours",
    project: "Project",
    taskCount: "Number of tasks",
    hoursSum: "Hours in all",
    daysLeft: "Days left",
    states: ["To do", "Doing", "Done"],
    overview: "At a glance",
    next: "What comes next",
    hoursByProject: "Hours by project",
    byStatus: "Tasks by status",
    names: ["New website", "Spring campaign"],
    clients: ["Northwind", "Harbour Books"],
    work: ["Draft the start page", "Choose the pictures", "Write the newsletter", "Book the posters"],
  },
  ar: {
    title: "متابعة المشاريع",
    intro: "كل مشروع مع مهامه. **افتح المشروع** لتكتب ملاحظاتك فيه.",
    projects: "المشاريع",
    tasks: "المهام",
    name: "الاسم",
    client: "العميل",
    budget: "الميزانية",
    task: "المهمة",
    status: "الحالة",
    due: "الاستحقاق",
    hours: "الساعات",
    project: "المشروع",
    taskCount: "عدد المهام",
    hoursSum: "مجموع الساعات",
    daysLeft: "الأيام المتبقية",
    states: ["للتنفيذ", "قيد التنفيذ", "تم"],
    overview: "نظرة سريعة",
    next: "ما التالي",
    hoursByProject: "الساعات حسب المشروع",
    byStatus: "المهام حسب الحالة",
    names: ["الموقع الجديد", "حملة الربيع"],
    clients: ["مكتبة الميناء", "مقهى الزاوية"],
    work: ["مسودة الصفحة الرئيسية", "اختيار الصور", "كتابة النشرة", "حجز الملصقات"],
  },
};

/**
 * Adds whole days of 86,400,000 milliseconds and keeps the first ten letters of the ISO form, the
 * date alone. The day is that of UTC, which near midnight can differ from the local one. Negative
 * numbers give days in the past.
 */
const dayFromNow = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);

/** Arguments of `build_workspace`: two linked databases with rows, and a dashboard of both. */
export function trackerPlan(lang: "en" | "ar"): Record<string, unknown> {
  const t = texts[lang];
  // The order of the states carries meaning: the first is open and the third is finished. The
  // colours and the dashboard filter that hides finished tasks rely on it.
  const [toDo, doing, done] = t.states;
  // The numbers are spread so that every state occurs and one task is overdue. Index 0 is done,
  // due two days ago, with 2 hours; index 1 is to do, due tomorrow, with 3.5; index 2 is in
  // progress, due in 4 days, with 5; index 3 is done, due in 7 days, with 6.5. The first two
  // belong to the first project, which makes 5.5 hours there and 11.5 in the second.
  const rows = t.work.map((task, index) => ({
    [t.task]: task,
    [t.status]: t.states[(index + 2) % 3],
    [t.due]: dayFromNow(index * 3 - 2),
    [t.hours]: 2 + index * 1.5,
    [t.project]: t.names[index < 2 ? 0 : 1],
  }));
  // The rollups of the first database go through a relation that only the second one declares: its
  // `reverseName` is `t.tasks`, the very name the rollups use. Change one and the other must
  // follow. Relations and views name a database by its `key`, not by its translated title.
  return {
    title: t.title,
    icon: "🗂️",
    intro: t.intro,
    databases: [
      {
        key: "projects",
        title: t.projects,
        icon: "📁",
        properties: [
          { name: t.name, type: "text" },
          { name: t.client, type: "text" },
          { name: t.budget, type: "number", format: "USD" },
          {
            name: t.taskCount,
            type: "rollup",
            rollup: { relation: t.tasks, property: t.task, function: "count" },
          },
          {
            name: t.hoursSum,
            type: "rollup",
            rollup: { relation: t.tasks, property: t.hours, function: "sum" },
          },
        ],
        rows: t.names.map((name, index) => ({
          [t.name]: name,
          [t.client]: t.clients[index],
          [t.budget]: 1200 + index * 900,
        })),
      },
      {
        key: "tasks",
        title: t.tasks,
        icon: "✅",
        view: "board",
        groupBy: t.status,
        properties: [
          { name: t.task, type: "text" },
          {
            name: t.status,
            type: "status",
            options: [
              { name: toDo, color: "gray" },
              { name: doing, color: "blue" },
              { name: done, color: "green" },
            ],
          },
          { name: t.due, type: "date" },
          { name: t.hours, type: "number" },
          {
            name: t.project,
            type: "relation",
            relation: { database: "projects", reverseName: t.tasks, limit: "one" },
          },
          { name: t.daysLeft, type: "formula", formula: `dateBetween(prop("${t.due}"), now(), "days")` },
        ],
        rows,
      },
    ],
    dashboard: {
      sections: [
        {
          heading: t.overview,
          views: [
            {
              database: "tasks",
              name: t.hoursSum,
              chart: { type: "number", measure: t.hours, function: "sum" },
            },
            { database: "tasks", name: t.byStatus, chart: { type: "donut", groupBy: t.status } },
            {
              database: "projects",
              name: t.hoursByProject,
              chart: { type: "bar", groupBy: t.name, measure: t.hoursSum, function: "sum" },
            },
          ],
        },
        {
          heading: t.next,
          views: [
            {
              database: "tasks",
              view: "table",
              filters: [{ property: t.status, operator: "is_not", value: done }],
              sort: { property: t.due, direction: "asc" },
            },
          ],
        },
      ],
    },
  };
}
