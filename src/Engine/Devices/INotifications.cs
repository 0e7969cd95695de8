namespace Orvane.Engine;

/// <summary>A message that the system shows after a delay, also while the game is in the background.</summary>
public sealed record Notification(int Id, TimeSpan Delay, string Title, string Message)
{
    /// <summary>Colour behind the icon, as 0xRRGGBBAA.</summary>
    public uint Background { get; init; }

    public bool Sound { get; init; }

    public bool Vibration { get; init; }

    public bool Light { get; init; }

    public string SmallIcon { get; init; } = "";

    /// <summary>False if the system may show the message a little earlier or later to save power.</summary>
    public bool Exact { get; init; }
}

public interface INotifications
{
    void Start();

    /// <summary>Schedules a notification. An earlier one with the same id is replaced.</summary>
    void Schedule(Notification notification);

    void Cancel(int id);

    /// <summary>Frees everything that this service uses. Called when the game closes.</summary>
    void Release();
}

public sealed class NoNotifications : INotifications
{
    public void Start() { }

    public void Schedule(Notification notification) { }

    public void Cancel(int id) { }

    public void Release() { }
}
