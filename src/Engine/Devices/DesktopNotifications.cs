namespace Orvane.Engine;

/// <summary>
/// Shows notifications on the desktop, for example while the window is minimised. The game itself waits until they are
/// due, so notifications that are still waiting when it closes never appear.
/// </summary>
public sealed class DesktopNotifications(Action<Notification> show, TimeProvider clock) : INotifications
{
    private const string ProductName = "Orvane";

    private readonly Dictionary<int, ITimer> timersById = [];

    public DesktopNotifications()
        : this(ShowOnDesktop, TimeProvider.System) { }

    public void Start() { }

    public void Schedule(Notification notification)
    {
        Cancel(notification.Id);
        timersById[notification.Id] = clock.CreateTimer(
            _ => show(notification),
            state: null,
            dueTime: notification.Delay,
            period: Timeout.InfiniteTimeSpan
        );
    }

    public void Cancel(int id)
    {
        if (timersById.Remove(id, out var timer))
            timer.Dispose();
    }

    public void Release()
    {
        foreach (var timer in timersById.Values)
            timer.Dispose();

        timersById.Clear();
    }

    /// <summary>Shows a notification with a tool of the operating system. Does nothing on Windows.</summary>
    private static void ShowOnDesktop(Notification notification)
    {
        string title = notification.Title.Length > 0 ? notification.Title : ProductName;
        if (OperatingSystem.IsLinux())
        {
            Launcher.TryRun("notify-send", "--", title, notification.Message);
        }
        else if (OperatingSystem.IsMacOS())
        {
            // The texts are arguments of the script. As a part of it, their words could be run as commands.
            Launcher.TryRun(
                "osascript",
                "-e",
                "on run texts",
                "-e",
                "display notification (item 2 of texts) with title (item 1 of texts)",
                "-e",
                "end run",
                "--",
                title,
                notification.Message
            );
        }
    }
}
