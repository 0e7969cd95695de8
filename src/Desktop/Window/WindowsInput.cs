using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>Reads the window's messages before Raylib does. It passes on mouse buttons and letters, and keeps what fingers do.</summary>
internal sealed unsafe class WindowsInput : SystemInput
{
    private const string Controls = "comctl32.dll", User = "user32.dll", InputMethod = "imm32.dll";
    private const uint KeyDown = 0x100, KeyUp = 0x101, Letter = 0x102, SystemKeyDown = 0x104, SystemKeyUp = 0x105;
    private const uint DraftBegins = 0x10D, DraftEnds = 0x10E, DraftChanges = 0x10F;
    private const uint DraftText = 8, FinishedText = 0x800;
    private const uint LeftDown = 0x201, LeftUp = 0x202, RightDown = 0x204;
    private const uint PointerUpdate = 0x245, PointerDown = 0x246, PointerUp = 0x247, PointerCaptureLost = 0x24C;
    private const int TouchPointer = 2;

    /// <summary>A finger that the system takes away is lifted here, where it clicks nothing.</summary>
    private static readonly Vector2 OutsideWindow = new(-1);

    private static readonly delegate* unmanaged<nint, uint, nuint, nint, nuint, nint, nint> Procedure = &Receive;

    private readonly List<char> letters = [];
    private readonly nint window;
    private readonly nint method;
    private readonly Action readKeys;
    private GCHandle self;
    private string draft = "";
    private TextField? field;
    private bool isFinished;

    /// <summary>What was finished last, and whether it is known to stand behind all that has been begun since.</summary>
    private string finished = "";
    private bool isKept;

    public WindowsInput(nint window, Action readKeys)
    {
        (this.window, this.readKeys) = (window, readKeys);
        self = GCHandle.Alloc(this);
        _ = SetWindowSubclass(window, (nint)Procedure, 0, GCHandle.ToIntPtr(self));
        method = ImmAssociateContext(window, 0);
    }

    public override void HeedWriting(TextField? field)
    {
        if (field == this.field)
            return;

        // What stands in a text stays there. If the player comes back to it, his next letter must not replace it.
        FinishDraft(writes: field == null);
        if (field == null || this.field == null)
            _ = ImmAssociateContext(window, field == null ? 0 : method);
        this.field = field;
    }

    public override void ReadLetters(InputFeed feed)
    {
        feed.Type(CollectionsMarshal.AsSpan(letters));
        letters.Clear();
    }

    public override void Dispose()
    {
        base.Dispose();
        _ = RemoveWindowSubclass(window, (nint)Procedure, 0);
        self.Free();
    }

    protected override char LetterOn(byte scanCode, int group)
    {
        const uint toKey = 1, toLetter = 2;
        return (char)MapVirtualKeyW(MapVirtualKeyW(scanCode, toKey), toLetter);
    }

    // A pointer message that the system gets back comes again as a mouse message.
    [UnmanagedCallersOnly]
    private static nint Receive(nint window, uint message, nuint word, nint place, nuint subclass, nint self) =>
        ((WindowsInput)GCHandle.FromIntPtr(self).Target!).Keeps(message, (ushort)word, place)
            ? 0
            : DefSubclassProc(window, message, word, place);

    // The low word is a letter, or the number of a pointer.
    private bool Keeps(uint message, ushort low, nint place)
    {
        // The letters of a key come after it.
        if (message is KeyDown or KeyUp or SystemKeyDown or SystemKeyUp)
        {
            readKeys();
            isFinished = false;
        }

        if (message is DraftBegins or DraftChanges or DraftEnds)
        {
            TakeDraft(message == DraftChanges && place != 0 ? (uint)place : DraftText);
            return true;
        }

        // A click finds the text finished.
        if (draft != "" && message is (LeftDown or RightDown or PointerDown))
            FinishDraft();

        int* point = stackalloc int[] { (short)place, (short)(place >> 16) };
        if (message is LeftDown or LeftUp or RightDown)
            AddMouse(KindOf(message), new Vector2(point[0], point[1]));
        if (message == Letter && !char.IsControl((char)low))
            letters.Add((char)low);

        int type;
        if (message is not (PointerDown or PointerUpdate or PointerUp or PointerCaptureLost)
            || GetPointerType(low, &type) == 0 || type != TouchPointer)
            return false;
        _ = ScreenToClient(window, point);
        AddFinger(KindOf(message), low, message == PointerCaptureLost ? OutsideWindow : new Vector2(point[0], point[1]));
        return true;
    }

    // The input method's own window would show it elsewhere.
    private void TakeDraft(uint changed)
    {
        if ((changed & FinishedText) != 0 && !isFinished)
            Write(Read(FinishedText));
        if ((changed & DraftText) == 0 || ReadDraft() is var next && next == draft)
            return;
        Events.Add(new InputEvent(InputKind.Letter, Draft: next));
        (draft, isFinished) = (next, false);
        ShowPlace();
    }

    // Its candidates are not to cover the text that they are for.
    private void ShowPlace()
    {
        const uint exclude = 0x80;
        if (field.OrNone() is not { } written)
            return;
        var caret = CaretOf(written);
        var (left, top, right, bottom) = ((int)caret.X, (int)caret.Y, (int)caret.Max.X, (int)caret.Max.Y);
        var place = new CandidatePlace(0, exclude, left, bottom, left, top, right, bottom);
        _ = ImmSetCandidateWindow(method, &place);
    }

    private void Write(string text)
    {
        Events.AddRange(text.Select(static letter => new InputEvent(InputKind.Letter, Letter: letter)));
        draft = "";
    }

    private string Read(uint part)
    {
        const int room = 1024;
        char* text = stackalloc char[room];
        int bytes = ImmGetCompositionStringW(method, part, text, room * sizeof(char));
        return new string(text, 0, Math.Max(0, bytes) / sizeof(char));
    }

    // Wine does not drop what was finished. Nobody else begins a text by a key with all of the last one at its end.
    private string ReadDraft()
    {
        string all = Read(DraftText);
        if (all == "")
            return all;
        isKept = all.EndsWith(finished, StringComparison.Ordinal) && (isKept || isFinished || all.Length > finished.Length);
        finished = isKept ? finished : "";
        return all[..^finished.Length];
    }

    // The system would tell of its end only after the click, if at all.
    private void FinishDraft(bool writes = true)
    {
        const uint composition = 0x15, cancel = 4;
        (finished, isKept) = (draft + finished, false);
        Write(writes ? draft : "");
        isFinished = true;
        _ = ImmNotifyIME(method, composition, cancel, 0);
    }

    private static InputKind KindOf(uint message) => message switch
    {
        LeftDown or PointerDown => InputKind.TouchDown,
        RightDown => InputKind.Details,
        PointerUpdate => InputKind.PointerMove,
        _ => InputKind.TouchUp,
    };

    [DllImport(Controls)]
    private static extern int SetWindowSubclass(nint window, nint procedure, nuint subclass, nint with);

    [DllImport(Controls)]
    private static extern int RemoveWindowSubclass(nint window, nint procedure, nuint subclass);

    [DllImport(Controls)]
    private static extern nint DefSubclassProc(nint window, uint message, nuint word, nint place);

    [DllImport(InputMethod)]
    private static extern nint ImmAssociateContext(nint window, nint method);

    [DllImport(InputMethod)]
    private static extern int ImmGetCompositionStringW(nint method, uint part, char* text, int bytes);

    [DllImport(InputMethod)]
    private static extern int ImmNotifyIME(nint method, uint action, uint how, uint value);

    [DllImport(InputMethod)]
    private static extern int ImmSetCandidateWindow(nint method, CandidatePlace* place);

    [DllImport(User)]
    private static extern uint MapVirtualKeyW(uint code, uint how);

    [DllImport(User)]
    private static extern int GetPointerType(uint pointer, int* type);

    [DllImport(User)]
    private static extern int ScreenToClient(nint window, int* point);

    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct CandidatePlace(uint List, uint Style, int X, int Y, int Left, int Top, int Right, int Bottom);
}
