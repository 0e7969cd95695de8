namespace Orvane.Engine.Tests;

/// <summary>Tests callbacks: calls of methods that layouts and game code name by text.</summary>
public sealed class CallbackTests : TestClient
{
    private readonly Door door;

    public CallbackTests() => door = new SceneObject("door").Add<Door>();

    [Theory]
    // The door has an overload of its method "Open" for each of these arguments, and remembers the last call.
    [InlineData("Open()")]
    [InlineData("Open(int 1)", 1)]
    [InlineData("Open(long 1)", 1L)]
    [InlineData("Open(string a)", "a")]
    public void A_callback_calls_the_overload_that_fits_its_arguments(string expectedCall, params object[] arguments)
    {
        bool wasCalled = new Callback(door, "Open", arguments).Run();

        Assert.True(wasCalled);
        Assert.Equal(expectedCall, door.LastCall);
    }

    [Fact]
    public void A_callback_can_call_a_private_method_of_a_base_class()
    {
        bool wasCalled = new Callback(door, "Lock").Run();

        Assert.True(wasCalled);
        Assert.Equal("PrivateLockOfBaseClass", door.LastCall);
    }

    [Fact]
    public void A_callback_calls_the_override_of_a_virtual_method()
    {
        bool wasCalled = new Callback(door, "Knock").Run();

        Assert.True(wasCalled);
        Assert.Equal("OverriddenKnock", door.LastCall);
    }

    [Fact]
    public void A_callback_starts_a_coroutine()
    {
        // This method contains "yield return", so an ordinary call would not run any of its code yet.
        bool wasCalled = new Callback(door, "Watch").Run();

        Assert.True(wasCalled);
        Assert.Equal("CoroutineHasStarted", door.LastCall);
    }

    [Fact]
    public void A_callback_converts_a_number_to_the_enum_value_that_the_method_expects()
    {
        object[] arguments = [(int)DayOfWeek.Friday, false];

        bool wasCalled = new Callback(door, "OpenOn", arguments).Run();

        Assert.True(wasCalled);
        Assert.Equal("OpenOn(Friday, isWide: False)", door.LastCall);
    }

    [Fact]
    public void A_callback_may_leave_out_an_optional_argument()
    {
        // The second parameter of this method, "isWide", is true by default.
        bool wasCalled = new Callback(door, "OpenOn", DayOfWeek.Friday).Run();

        Assert.True(wasCalled);
        Assert.Equal("OpenOn(Friday, isWide: True)", door.LastCall);
    }

    [Theory]
    // The door has the methods "Open(int)" and "Open(long)". Both accept a byte, so it is not clear which one is meant.
    [InlineData("Open", "more than one operation Open(Byte)", (byte)1)]
    // There is no such method.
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

    /// <summary>For example, a click on a button can change what the next click does.</summary>
    [Fact]
    public void A_callback_can_replace_the_list_that_is_running()
    {
        door.Callbacks.Add(new Callback(door, "ReplaceCallbacksWithKnock") { Once = true });
        door.Callbacks.Add(new Callback(door, "Open", 7));

        // The first callback replaces the list, but this run still goes on with the old one.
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
