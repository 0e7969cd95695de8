namespace Orvane.Engine;

/// <summary>
/// Shows notifications on the desktop while the game runs, minimised for instance. Nothing is left behind in the
/// system, so what is still due when the program ends is dropped.
/// </summary>
public sealed class DesktopNotifications(Action<Notification> show, TimeProvider clock) : INotifications
{
    private const string ProductName = "Orvane";

    private readonly Dictionary<int, ITimer> due = [];

    public DesktopNotifications()
        : this(ShowOnDesktop, TimeProvider.System) { }

    public void Start() { }

    public void Schedule(Notification notification)
    {
        Cancel(notification.Id);
        due[notification.Id] = clock.CreateTimer(
            _ => show(notification),
            null,
            notification.Delay,
            Timeout.InfiniteTimeSpan
        );
    }

    public void Cancel(int id)
    {
        if (due.Remove(id, out var timer))
            timer.Dispose();
    }

    public void Release()
    {
        foreach (var timer in due.Values)
            timer.Dispose();

        due.Clear();
    }

    private static void ShowOnDesktop(Notification notification)
    {
        var title = notification.Title.Length > 0 ? notification.Title : ProductName;
        if (OperatingSystem.IsLinux())
        {
            Launcher.TryRun("notify-send", "--", title, notification.Message);
        }
        else if (OperatingSystem.IsMacOS())
        {
            // The texts travel as arguments of the script, never as part of it.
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
