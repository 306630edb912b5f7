"use strict";

// The page of a corrected homework. The client calls dealData with the score, the teacher's remark, and every question
// with the student's answers and the teacher's marks. A picture that is tapped is shown by the client.

function dealData(data) {
    document.getElementById("correction").replaceChildren(makeHead(data), ...data.content.map(makeQuestion));
}

function makeHead({ name, submit_time: time, score, zf: fullScore, remark }) {
    const about = make("div", "about", make("h1", "", name), make("p", "time", time && `提交于 ${time}`));
    const head = make("header", "card", make("div", "summary", about, ...makeScore(score, fullScore)));
    if (remark)
        head.append(make("div", "note teacher", make("b", "", "老师评语"), ...makeWords(remark, ofTeacher)));
    return head;
}

function makeScore(score, fullScore) {
    if (!score)
        return [];
    const ring = make("div", "ring", make("strong", "", score), make("span", "", fullScore ? `满分 ${fullScore}` : "分"));
    ring.style.setProperty("--share", score / fullScore <= 1 ? score / fullScore : 1);
    return [ring];
}

function makeQuestion(item, index) {
    const heading = make("h2", "", `第 ${index + 1} 题`);
    const card = make("article", "card", heading);
    if (!item.parsed) {
        card.append(make("div", "gone", "这道题已被删除"));
        return card;
    }
    if (item.type)
        heading.append(make("span", "kind", item.type));
    heading.append(...makePoints(item.ch_score ?? item.whole_score));

    const { title, parts } = item.parsed;
    const read = key => readPairs(item[key], parts);
    const [answers, pictures, results, comments, marked, scores] =
        ["myAnswer", "myAnswerPic", "examResult", "judging_text", "judging_pic", "part_score"].map(read);
    const body = make("div", "", ...(title ? [makeText(title)] : []));
    for (const part of parts) {
        const { id } = part;
        const work = !part.isAsked ? [] : [
            makeAnswer(part, answers[id] ?? "", pictures[id], results[id], scores[id]),
            ...makeComment(comments[id], marked[id])];
        const options = part.options.length ? [makeOptions(part, answers[id], "div")] : [];
        body.append(make("section", "part", makeText(part.title), ...options, ...work, ...makeNotes(part)));
    }
    card.append(body, ...makeComment(item.whole_judging));
    return card;
}

function makePoints(score) { return score ? [make("span", Number(score) === 0 ? "points none" : "points", `${score} 分`)] : []; }

/// Only a choice is called right or wrong: what a student wrote is for the teacher to judge.
function makeAnswer({ options }, answer, picture, result, score) {
    const label = make("b", "", "我的答案", ...makePoints(score));
    const note = make("div", "note mine", label);
    if (!answer.trim() && !picture)
        note.append(make("span", "verdict missing", "未作答"));
    else if (options.length && letters(answer).length)
        note.append(letters(answer).join("、"),
                    result === "1" ? make("span", "verdict right", "正确") : make("span", "verdict wrong", "错误"));
    else
        note.append(...makeWords(answer));
    note.append(...makePicture(picture, "作答图片"));
    return note;
}

function makeComment(comment, picture) {
    if (!comment && !picture)
        return [];
    return [make("div", "note teacher", make("b", "", "老师批语"), ...makeWords(comment ?? "", ofTeacher),
                 ...makePicture(picture, "批改图片"))];
}

/// A teacher writes about answers, not about markup: any tag is one.
const ofTeacher = /<\/\w+>|<br\b/i;

/// What a student or a teacher wrote, with the pictures in it.
function makeWords(written, markup) {
    const { text, pictures } = readWritten(written, markup);
    return [make("div", "words", text), ...pictures.map(picture => makeText(picture))];
}

function makePicture(address, name) {
    if (!/^https?:/i.test(address))
        return [];
    return [make("button", "picture", Object.assign(new Image, { src: address, alt: name }))];
}

addEventListener("click", ({ target }) => {
    const picture = target.matches(".picture") ? target.firstElementChild : target;
    if (picture.matches("img:not(a img)"))
        lookPic(picture.src);
});
