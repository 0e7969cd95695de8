using System.Diagnostics;
using Raylib_cs;
using static Orvane.Desktop.X11Input;

namespace Orvane.Desktop;

/// <summary>
/// Shows the keys of a text field to the player's input method first, which makes syllables or words of them. It may take its time: what
/// came after a key waits for the answer through as many frames as it takes, so nothing overtakes it, and no frame stands still for it.
/// </summary>
internal sealed class X11InputMethod(string choice) : IDisposable
{
    private const int Escape = 9, Tab = 23, Enter = 36, PadEnter = 104;

    /// <summary>Most answers take less than a millisecond, and a letter should stand in the frame in which it was struck.</summary>
    private static readonly TimeSpan FrameShare = TimeSpan.FromMilliseconds(8);

    /// <summary>One that is silent for so long has hung. A slow frame counts for less: what slows it slows the answer.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(3), LongestFrame = TimeSpan.FromSeconds(0.1);

    /// <summary>A candidate may be chosen by the mouse, in a window of its own, and an input method be started at any time.</summary>
    private static readonly TimeSpan NewsPause = TimeSpan.FromSeconds(0.1);

    private X11InputContext context = new(choice);
    private TextField? field;
    private Task<Answer>? asked;
    private Question question;
    private TimeSpan waited, share;
    private long heardAt;
    private string draft = "";
    private bool mayHoldText, hasTurned;

    private enum Question
    {
        WhatOfKey,
        WhatIsLeft,
        WhatIsNew,
    }

    /// <summary>After each frame.</summary>
    /// <param name="written">What takes the keys now; none if nobody writes, or the window has lost them.</param>
    public void Follow(TextField? written, List<InputEvent> events)
    {
        hasTurned = false;
        if (written != field)
            Turn(written, events);
        if (written != null && (asked == null ? Stopwatch.GetElapsedTime(heardAt) > NewsPause : question == Question.WhatIsNew))
        {
            share = default;
            if (asked != null || context.IsConnected)
                Ask(Question.WhatIsNew, events);
            else
                Seek();
        }

        share = FrameShare;
    }

    /// <summary>Whether the next key or click is for the game. Unknown until the input method has answered, or the next frame.</summary>
    public bool? Passes(in CoreEvent next, List<InputEvent> events)
    {
        bool isAsked = asked != null && question == Question.WhatOfKey;
        if (next.Type == ButtonPress && !Finishes(events))
            return null;
        if (next.Type == KeyRelease && context.IsConnected && field != null)
            context.TellRelease(next);
        if (next.Type == KeyPress && (isAsked || context.IsConnected))
        {
            // What has just been clicked or entered may take the next key, or may not.
            if (hasTurned)
                return null;
            if ((isAsked || field != null) && Ask(Question.WhatOfKey, events, next) is var answer && answer?.GivesBack != true)
                return answer == null ? null : false;
        }

        hasTurned |= next.Type is ButtonPress or ButtonRelease || next is { Type: KeyPress, Detail: Escape or Tab or Enter or PadEnter };
        return true;
    }

    /// <summary>Has it end what is under way. False until it has.</summary>
    public bool Finishes(List<InputEvent> events) =>
        !mayHoldText || Ask(Question.WhatIsLeft, events) != null && !(mayHoldText = false);

    public void Dispose() => context.Dispose();

    private void Turn(TextField? written, List<InputEvent> events)
    {
        // What stands in the text stays there. If the player comes back to it, his next letter must not replace it.
        if (written == null)
            Write(draft, "", events);
        (field, draft) = (written, "");
        if (mayHoldText)
            _ = context.Finish();
        mayHoldText = false;
        context.Focus(written != null);
    }

    private void Seek()
    {
        heardAt = Stopwatch.GetTimestamp();
        context.Seek();
    }

    /// <summary>None until it has answered this and whatever it was asked before.</summary>
    private Answer? Ask(Question next, List<InputEvent> events, in CoreEvent key = default)
    {
        if (asked != null && question != next && Hear(events) == null)
            return null;
        if (asked == null)
        {
            (question, waited, heardAt) = (next, default, Stopwatch.GetTimestamp());
            asked = next switch
            {
                Question.WhatOfKey => context.Tell(key),
                Question.WhatIsLeft => context.Finish(),
                _ => context.Look(SystemInput.CaretOf(field!).Moved(Raylib.GetWindowPosition())),
            };
        }

        return Hear(events);
    }

    private Answer? Hear(List<InputEvent> events)
    {
        long start = Stopwatch.GetTimestamp();
        bool hasAnswered = asked!.Wait(share);
        var (spent, since) = (Stopwatch.GetElapsedTime(start), Stopwatch.GetElapsedTime(heardAt));
        share = spent < share ? share - spent : default;
        waited += since < LongestFrame ? since : LongestFrame;
        heardAt = Stopwatch.GetTimestamp();
        if (!hasAnswered && waited < Patience)
            return null;
        if (!hasAnswered)
        {
            // Its thread ends when it wakes up. The key is the game's, so that nothing is lost.
            context.Dispose();
            context = new X11InputContext(choice);
        }

        var answer = hasAnswered ? asked.Result : new Answer(draft, "", GivesBack: true);
        asked = null;
        mayHoldText = hasAnswered && (mayHoldText || answer.Draft != "" || !answer.GivesBack);
        Write(answer.Text, answer.Draft, events);
        return answer;
    }

    private void Write(string text, string next, List<InputEvent> events)
    {
        events.AddRange(text.Select(static letter => new InputEvent(InputKind.Letter, Letter: letter)));
        if (next != (text == "" ? draft : ""))
            events.Add(new InputEvent(InputKind.Letter, Draft: next));
        draft = next;
    }

    /// <param name="Text">What it has finished.</param>
    /// <param name="Draft">What it has under way now.</param>
    /// <param name="GivesBack">Whether the key is for the game.</param>
    internal sealed record Answer(string Text, string Draft, bool GivesBack);
}
