"use strict";

// The page of one question to answer. The client calls dealData with the question and the answers so far. The page
// tells each new answer by asking to go to an address that holds it; the client stays and keeps the answer.

// The browser drops a request that another one overtakes, and some of those that come fast for long. So one answer is
// told at a time, and again until the client has taken it.
const reportGap = 60; // milliseconds
const reportAgain = 1500;

const parts = new Map(); // by id: the part's element, and where its picture comes from
const untold = new Map(); // answers by id
let told = null; // the id and answer that are under way
let nextReport = 0; // its timer

function dealData(data) {
    const question = data.parsed;
    const page = document.getElementById("question");
    parts.clear();
    page.replaceChildren();
    document.body.classList.toggle("parsed", data.isLookParse === "1");
    if (!question)
        return page.append(make("div", "gone", "这道题已被删除"));

    if (data.wkData?.length) {
        page.append(copy("lesson"));
        page.lastElementChild.onclick = () => showWkList();
    }
    if (data.type)
        page.append(make("span", "kind", data.type));
    if (question.title)
        page.append(makeText(question.title));

    const answers = readPairs(data.myAnswer, question.parts);
    const pictures = readPairs(data.myAnswerPic, question.parts);
    const sources = readPairs(data.myAnswerPicFrom, question.parts);
    for (const part of question.parts) {
        const answer = answers[part.id] ?? "";
        const element = make("section", "part", ...(part.options.length ? makeChoice : makeWritten)(part, answer),
                             ...makeNotes(part));
        parts.set(String(part.id), { element });
        page.append(element);
        if (pictures[part.id])
            saveCanvas(part.id, pictures[part.id], sources[part.id]);
    }
    fit(page.querySelectorAll("textarea, input"));
    returnTo = data.scrollPosition ?? 0;
    scrollTo(0, returnTo);
}

// A question opens where it was left. That place may exist only once its pictures have come.
let returnTo = null; // until the student moves on
document.addEventListener("load", () => returnTo && scrollTo(0, returnTo), true);
for (const touch of ["pointerdown", "wheel", "keydown"])
    addEventListener(touch, () => returnTo = null, { passive: true });
addEventListener("scroll", () => returnTo || scrolledTo(Math.round(scrollY)));

addEventListener("resize", () => fit(document.querySelectorAll("textarea")));

// Answers

function makeChoice(part, answer) {
    const list = makeOptions(part, answer, "button");
    const isMany = list.classList.contains("many");
    for (const option of list.children)
        option.onclick = () => {
            if (document.body.matches(".parsed"))
                return;
            if (!isMany)
                list.querySelector(":scope > .chosen")?.classList.remove("chosen");
            option.classList.toggle("chosen");
            tell(part.id, [...list.querySelectorAll(":scope > .chosen > i")].map(mark => mark.textContent).join());
        };
    return [makeText(part.title), list];
}

function makeWritten({ id, title, isAsked }, answer) {
    const { text, pictures } = readWritten(answer);
    const blanks = [];
    const question = makeText(title, () => blanks[blanks.push(make("input", "")) - 1]);
    if (!isAsked)
        return [question];

    const field = copy("written");
    const area = field.querySelector("textarea");
    if (blanks.length)
        area.remove();
    const inputs = blanks.length ? blanks : [area];
    // The last blank takes what another client wrote without marks between the blanks.
    const values = blanks.length ? text.split("；") : [text];
    inputs.forEach((input, index) => input.value = values[index] ?? "");
    inputs[inputs.length - 1].value = values.slice(inputs.length - 1).join("；");

    const write = () => {
        const written = inputs.map(input => blanks.length ? input.value.replaceAll("；", ";") : input.value);
        const text = written.some(value => value) ? written.join("；") : "";
        const isClear = readWritten(text).text === text; // an answer about the markup of web pages is not
        const words = isClear ? text : `<p>${escapeMarkup(text)}</p>`;
        tell(id, pictures.length ? escapeMarkup(text) + pictures.join("") : words);
    };
    for (const input of inputs)
        input.oninput = () => { fit([input]); write(); };
    field.prepend(...pictures.map(picture => makeText(picture)));
    field.querySelector(".paper").onclick = () => useCanvasWithQuesID(id, hasDrawing(id) ? "1" : "0");
    field.querySelector(".photo").onclick = () => usePhotoWithQuesID(id);
    field.querySelector(".picture").onclick = () => lookPicWithQuesID(id, parts.get(String(id)).source || "2");
    return [question, field];
}

function escapeMarkup(text) {
    return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll("\n", "<br>");
}

/// Fields are as large as what stands in them. All are measured at once: each look between two changes costs a layout.
function fit(fields) {
    const scrolled = scrollY;
    const areas = [...fields].filter(field => field.tagName === "TEXTAREA");
    for (const blank of [...fields].filter(field => field.tagName === "INPUT")) {
        const width = [...blank.value].reduce((sum, letter) => sum + (letter < "\u2000" ? 0.65 : 1), 1);
        blank.style.width = `${Math.max(blank.closest("td") ? 3 : 5, width)}em`;
    }
    areas.forEach(area => area.style.height = "auto");
    areas.map(area => area.scrollHeight).forEach((height, index) => areas[index].style.height = `${height + 2}px`);
    scrollTo(0, scrolled);
}

function tell(id, answer) {
    untold.set(id, answer);
    if (!nextReport)
        tellNext();
}

function tellNext() {
    [told] = untold;
    nextReport = told ? setTimeout(tellNext, reportAgain) : 0;
    if (told)
        location.href = `?${new URLSearchParams({ problem: told.join() })}`;
}

function reportTaken() {
    if (!told)
        return;
    const [id, answer] = told;
    if (untold.get(id) === answer)
        untold.delete(id);
    told = null;
    clearTimeout(nextReport);
    nextReport = setTimeout(tellNext, reportGap);
}

function hasUntold() { return untold.size > 0; }

// Pictures

/// A picture was drawn (1) or photographed (2) as the answer. A draft may not know which.
function saveCanvas(id, picture, source) {
    const part = parts.get(String(id));
    const button = part?.element.querySelector(".picture");
    if (!button)
        return;
    part.source = source && String(source);
    // The file of an answer keeps its name when the answer changes.
    button.firstElementChild.src = pictureAddress(picture) + (picture.startsWith("/") ? `?${Date.now()}` : "");
    button.hidden = false;
}

/// A picture of unknown origin may be a drawing: the client looks at it.
function hasDrawing(id) {
    const { element, source } = parts.get(String(id));
    return !element.querySelector(".picture").hidden && source !== "2";
}

// Turning the page: the client hears the mouse itself, but not a finger on a touch screen.

const keepsDrag = element => isControl(element) || wideAround(element) !== null;
addEventListener("pointerover", ({ target }) => setOverControl(keepsDrag(target)));

let touched = null; // where the only finger has come down
addEventListener("pointerdown", event => touched = event.pointerType === "touch" && event.isPrimary ? event : null);
addEventListener("pointerup", ({ screenX, screenY }) => {
    const across = touched ? screenX - touched.screenX : 0;
    if (Math.abs(across) > Math.max(50, Math.abs(screenY - touched?.screenY)) && !keepsDrag(touched.target))
        swiped(-Math.sign(across));
});

// What other screens ask of the page

function lookParseFun() { document.body.classList.add("parsed"); }
function hideParseFun() { document.body.classList.remove("parsed"); }
