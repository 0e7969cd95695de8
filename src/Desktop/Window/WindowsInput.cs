using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>Reads the window's messages before Raylib does. It passes on mouse buttons and letters, and keeps what fingers do.</summary>
internal sealed unsafe class WindowsInput : SystemInput
{
    private const string Controls = "comctl32.dll", User = "user32.dll";
    private const uint KeyDown = 0x100, KeyUp = 0x101, Letter = 0x102, SystemKeyDown = 0x104, SystemKeyUp = 0x105;
    private const uint LeftDown = 0x201, LeftUp = 0x202, RightDown = 0x204;
    private const uint PointerUpdate = 0x245, PointerDown = 0x246, PointerUp = 0x247, PointerCaptureLost = 0x24C;
    private const int TouchPointer = 2;

    /// <summary>A finger that the system takes away is lifted here, where it clicks nothing.</summary>
    private static readonly Vector2 OutsideWindow = new(-1);

    private static readonly delegate* unmanaged<nint, uint, nuint, nint, nuint, nint, nint> Procedure = &Receive;

    private readonly List<char> letters = [];
    private readonly nint window;
    private readonly Action readKeys;
    private GCHandle self;

    public WindowsInput(nint window, Action readKeys)
    {
        (this.window, this.readKeys) = (window, readKeys);
        self = GCHandle.Alloc(this);
        _ = SetWindowSubclass(window, (nint)Procedure, 0, GCHandle.ToIntPtr(self));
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
            readKeys();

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

    [DllImport(User)]
    private static extern int GetPointerType(uint pointer, int* type);

    [DllImport(User)]
    private static extern int ScreenToClient(nint window, int* point);
}
