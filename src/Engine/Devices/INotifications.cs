namespace Orvane.Engine;

/// <summary>A message that the system shows after a delay.</summary>
public sealed record Notification(int Id, TimeSpan Delay, string Title, string Message)
{
    /// <summary>The colour behind the icon as 0xRRGGBBAA.</summary>
    public uint Background { get; init; }

    public bool Sound { get; init; }

    public bool Vibration { get; init; }

    public bool Light { get; init; }

    public string SmallIcon { get; init; } = "";

    /// <summary>False lets the system choose a convenient moment near the due one.</summary>
    public bool Exact { get; init; }
}

/// <summary>The system's local notifications. Scheduling an id again replaces the earlier notification.</summary>
public interface INotifications
{
    void Start();

    void Schedule(Notification notification);

    void Cancel(int id);

    void Release();
}

public sealed class NoNotifications : INotifications
{
    public void Start() { }

    public void Schedule(Notification notification) { }

    public void Cancel(int id) { }

    public void Release() { }
}
