using System.Diagnostics;
using SDL;
using static Orvane.Desktop.X11InputContext;

namespace Orvane.Desktop;

/// <summary>
/// Shows the keys of a text field to the player's input method first, which makes syllables or words of them. It may
/// take its time: what came after a key waits for the answer through as many frames as it takes, so nothing overtakes
/// it, and no frame stands still for it.
/// </summary>
/// <param name="choice">What the player's system has set for the window system, such as "@im=nabi".</param>
/// <param name="placeOf">Tells where on the whole screen a field's caret stands.</param>
internal sealed class X11InputMethod(string choice, Func<TextField, Rect> placeOf) : IDisposable
{
    /// <summary>
    /// Most answers take less than a millisecond, and a letter should stand in the frame in which it was struck.
    /// </summary>
    private static readonly TimeSpan FrameShare = TimeSpan.FromMilliseconds(8);

    /// <summary>
    /// One that is silent for so long has hung. A slow frame counts for less: what slows it slows the answer.
    /// </summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(3),
        LongestFrame = TimeSpan.FromSeconds(0.1);

    /// <summary>
    /// A candidate may be chosen by the mouse, in a window of its own, and an input method be started at any time.
    /// </summary>
    private static readonly TimeSpan NewsPause = TimeSpan.FromSeconds(0.1);

    private static readonly (SDL_Keymod Held, uint Bit)[] Modifiers =
    [
        (SDL_Keymod.SDL_KMOD_SHIFT, 1),
        (SDL_Keymod.SDL_KMOD_CAPS, 2),
        (SDL_Keymod.SDL_KMOD_CTRL, 4),
        (SDL_Keymod.SDL_KMOD_ALT, 8),
        (SDL_Keymod.SDL_KMOD_NUM, 16),
        (SDL_Keymod.SDL_KMOD_GUI, 64),
        (SDL_Keymod.SDL_KMOD_MODE, 128),
    ];

    private X11InputContext context = new(choice);
    private TextField? field;
    private Task<Answer>? asked;
    private Question question;
    private TimeSpan waited,
        share;
    private long heardAt;
    private string draft = "";
    private bool mayHoldText,
        hasTurned;

    /// <summary>Whether the letter of the key before is for the game.</summary>
    private bool? passesLetter;

    private SDL_Keymod held;

    private enum Question
    {
        WhatOfKey,
        WhatIsLeft,
        WhatIsNew,
    }

    /// <summary>After each frame.</summary>
    /// <param name="written">What takes the keys now; none if nobody writes, or the window has lost them.</param>
    public void Follow(TextField? written, InputQueue queue)
    {
        hasTurned = false;
        if (written != field)
            Turn(written, queue);
        if (
            written != null
            && (asked == null ? Stopwatch.GetElapsedTime(heardAt) > NewsPause : question == Question.WhatIsNew)
        )
        {
            share = default;
            if (asked != null || context.IsConnected)
                Ask(Question.WhatIsNew, queue);
            else
                Seek();
        }

        share = FrameShare;
    }

    /// <summary>
    /// Whether what comes next is for the game. Unknown until the input method has answered, or the next frame.
    /// </summary>
    public bool? Passes(in SDL_Event next, InputQueue queue)
    {
        if (next.Type == SDL_EventType.SDL_EVENT_TEXT_INPUT && passesLetter is { } passes)
        {
            passesLetter = null;
            return passes;
        }

        if (next.Type is SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP)
            return PassesKey(next.key, queue);

        // A letter without a key is made of several, such as an accent and what stands below it.
        if (
            next.Type
                is SDL_EventType.SDL_EVENT_TEXT_INPUT
                    or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN
                    or SDL_EventType.SDL_EVENT_FINGER_DOWN
            && !Finishes(queue)
        )
        {
            return null;
        }
        passesLetter = null;
        hasTurned |=
            next.Type
                is SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN
                    or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP
                    or SDL_EventType.SDL_EVENT_FINGER_DOWN
                    or SDL_EventType.SDL_EVENT_FINGER_UP;
        return true;
    }

    public void Dispose() => context.Dispose();

    /// <summary>Has it end what is under way. False until it has.</summary>
    private bool Finishes(InputQueue queue) =>
        !mayHoldText || Ask(Question.WhatIsLeft, queue) != null && !(mayHoldText = false);

    private bool? PassesKey(in SDL_KeyboardEvent key, InputQueue queue)
    {
        bool isAsked = asked != null && question == Question.WhatOfKey,
            passes = true;
        if (key.down && (isAsked || context.IsConnected))
        {
            // What has just been clicked or entered may take the next key, or may not.
            if (hasTurned)
                return null;
            if (isAsked || field != null)
            {
                if (Ask(Question.WhatOfKey, queue, Native(key)) is not { } answer)
                    return null;
                passes = answer.GivesBack;
            }
        }
        else if (!key.down && context.IsConnected && field != null)
        {
            context.TellRelease(Native(key));
        }

        (held, passesLetter) = (key.mod, key.down ? passes : null);
        hasTurned |=
            passes
            && key.down
            && key.scancode
                is SDL_Scancode.SDL_SCANCODE_ESCAPE
                    or SDL_Scancode.SDL_SCANCODE_TAB
                    or SDL_Scancode.SDL_SCANCODE_RETURN
                    or SDL_Scancode.SDL_SCANCODE_KP_ENTER;
        return passes;
    }

    /// <summary>The window system tells what was held before the key.</summary>
    private CoreEvent Native(in SDL_KeyboardEvent key)
    {
        bool isModifier = key.scancode is >= SDL_Scancode.SDL_SCANCODE_LCTRL and <= SDL_Scancode.SDL_SCANCODE_RGUI;
        uint state = 0;
        foreach (var (modifier, bit) in Modifiers)
            state |= ((isModifier ? held : key.mod) & modifier) != 0 ? bit : 0;
        return new CoreEvent
        {
            Type = key.down ? KeyPress : KeyRelease,
            Time = (nuint)(key.timestamp / 1_000_000),
            State = state,
            Detail = key.raw,
        };
    }

    private void Turn(TextField? written, InputQueue queue)
    {
        // What stands in the text stays there. If the player comes back to it, his next letter must not replace it.
        if (written == null)
            Write(draft, "", queue);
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
    private Answer? Ask(Question next, InputQueue queue, in CoreEvent key = default)
    {
        if (asked != null && question != next && Hear(queue) == null)
            return null;
        if (asked == null)
        {
            (question, waited, heardAt) = (next, default, Stopwatch.GetTimestamp());
            asked = next switch
            {
                Question.WhatOfKey => context.Tell(key),
                Question.WhatIsLeft => context.Finish(),
                _ => context.Look(placeOf(field!)),
            };
        }

        return Hear(queue);
    }

    private Answer? Hear(InputQueue queue)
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
        Write(answer.Text, answer.Draft, queue);
        return answer;
    }

    private void Write(string text, string next, InputQueue queue)
    {
        queue.Type(text);
        if (next != (text == "" ? draft : ""))
            queue.Add(new InputEvent(InputKind.Letter, Draft: next));
        draft = next;
    }

    /// <param name="Text">What it has finished.</param>
    /// <param name="Draft">What it has under way now.</param>
    /// <param name="GivesBack">Whether the key is for the game.</param>
    internal sealed record Answer(string Text, string Draft, bool GivesBack);
}
