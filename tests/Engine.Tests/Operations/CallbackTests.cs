namespace Orvane.Engine.Tests;

/// <summary>Tests callbacks: calls of methods that layouts and game code name by text.</summary>
public sealed class CallbackTests : TestClient
{
    private readonly Door door;

    public CallbackTests() => door = new SceneObject("door").Add<Door>();

    [Theory]
    // The method "Open" has an overload for each of these arguments.
    [InlineData("Open()")]
    [InlineData("Open(int 1)", 1)]
    [InlineData("Open(long 1)", 1L)]
    [InlineData("Open(string a)", "a")]
    public void A_callback_calls_the_overload_that_fits_its_arguments(string expectedCall, params object[] arguments)
    {
        // "Run" says whether the method was called.
        Assert.True(new Callback(door, "Open", arguments).Run());
        Assert.Equal(expectedCall, door.LastCall);
    }

    [Theory]
    // "Lock" is private and inherited, "Knock" is overridden, and "Watch" is a coroutine.
    [InlineData("Lock", "PrivateLockOfBaseClass")]
    [InlineData("Knock", "OverriddenKnock")]
    [InlineData("Watch", "CoroutineHasStarted")]
    public void A_callback_can_call_private_inherited_and_overridden_methods_and_start_coroutines(
        string method,
        string expectedCall
    )
    {
        Assert.True(new Callback(door, method).Run());
        Assert.Equal(expectedCall, door.LastCall);
    }

    [Fact]
    public void A_callback_converts_numbers_to_enum_values_and_may_leave_out_optional_arguments()
    {
        // The method expects a day, and has an optional second parameter.
        object[] arguments = [(int)DayOfWeek.Friday];

        Assert.True(new Callback(door, "OpenOn", arguments).Run());
        Assert.Equal("OpenOn(Friday, isWide: True)", door.LastCall);
    }

    [Theory]
    // A byte could become an int as well as a long.
    [InlineData("Open", "more than one operation Open(Byte)", (byte)1)]
    [InlineData("Missing", "no operation Missing()")]
    // This method throws an exception.
    [InlineData("Break", "The operation Break of Door on \"door\"")]
    public void A_callback_that_fails_is_logged_and_does_not_stop_the_next_one(
        string failingMethod,
        string expectedError,
        params object[] arguments
    )
    {
        List<Callback> callbacks = [new(door, failingMethod, arguments), new(door, "Knock")];

        ExpectError(expectedError);
        callbacks.Run();

        // The second callback has called "Knock".
        Assert.Equal("OverriddenKnock", door.LastCall);
    }

    [Fact]
    public void A_callback_on_a_destroyed_object_does_nothing()
    {
        var callback = new Callback(door, "Knock");
        door.Owner.DestroyNow();

        // "Run" says whether the method was called.
        Assert.False(callback.Run());
        Assert.Equal("", door.LastCall);
    }

    [Fact]
    public void A_callback_can_replace_the_list_that_is_running()
    {
        door.Callbacks.Add(new Callback(door, "ReplaceCallbacksWithKnock") { Once = true });
        door.Callbacks.Add(new Callback(door, "Open", 7));

        // This run still contains the old callbacks.
        door.Callbacks.Run();
        Assert.Equal("Open(int 7)", door.LastCall);

        // The new list only calls "Knock".
        door.Callbacks.Run();
        Assert.Equal("OverriddenKnock", door.LastCall);
    }

    private class DoorBase : Component
    {
        public string LastCall = "";

        public virtual void Knock() => LastCall = "Knock";

        public void Open(long value) => LastCall = $"Open(long {value})";

        private void Lock() => LastCall = "PrivateLockOfBaseClass";
    }

    private sealed class Door : DoorBase
    {
        public readonly List<Callback> Callbacks = [];

        public override void Knock() => LastCall = "OverriddenKnock";

        public void Open() => LastCall = "Open()";

        public void Open(int value) => LastCall = $"Open(int {value})";

        public void Open(string value) => LastCall = $"Open(string {value})";

        public void OpenOn(DayOfWeek day, bool isWide = true) => LastCall = $"OpenOn({day}, isWide: {isWide})";

        public void Break() => throw new InvalidOperationException();

        public void ReplaceCallbacksWithKnock()
        {
            Callbacks.Clear();
            Callbacks.Add(new Callback(this, nameof(Knock)));
        }

        public IEnumerator Watch()
        {
            LastCall = "CoroutineHasStarted";
            yield return null;
        }
    }
}
