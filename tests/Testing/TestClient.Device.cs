using System.Collections.Concurrent;

namespace Orvane.Testing;

public partial class TestClient
{
    private static readonly ConcurrentDictionary<string, byte[]> BuiltBundles = [];

    /// <summary>The pages that the game has opened in the browser.</summary>
    public IReadOnlyList<string> OpenedPages => browser.Pages;

    /// <summary>The notifications that are scheduled now, by id.</summary>
    public IReadOnlyDictionary<int, Notification> Reminders => notifications.Scheduled;

    private readonly WatchedBrowser browser = new();
    private readonly WatchedNotifications notifications = new();

    /// <summary>
    /// Gives the client its folders and its identity, as the program does, and device services that only record calls.
    /// </summary>
    public void UseDevice(string dataFolder, string shippedFolder)
    {
        Client.MakeCurrent();
        var device = Device.Current;
        device.DataFolder = dataFolder;
        device.ShippedFolder = shippedFolder;
        device.Id = DesktopDevice.ReadOrCreateId(dataFolder);
        device.Browser = browser;
        device.Notifications = notifications;
    }

    /// <summary>
    /// Opens every bundle of the built content, so that all scenes, templates and sprites are available without a
    /// patch.
    /// </summary>
    public void OpenBuiltContent()
    {
        Client.MakeCurrent();
        var names = Directory
            .GetFiles(Path.Combine(Repository.BuiltContent, "Assets"))
            .Select(file => Path.GetRelativePath(Repository.BuiltContent, file));
        foreach (string name in names.Prepend(Assets.BuiltInName))
        {
            Bundle.FromBytes(
                Path.GetFileName(name),
                BuiltBundles.GetOrAdd(name, _ => File.ReadAllBytes(LooseBundles.Of(name)))
            );
        }
    }

    private sealed class WatchedBrowser : IBrowser
    {
        public List<string> Pages { get; } = [];

        public bool Open(string address)
        {
            Pages.Add(address);
            return true;
        }
    }

    private sealed class WatchedNotifications : INotifications
    {
        public Dictionary<int, Notification> Scheduled { get; } = [];

        public void Start() { }

        public void Schedule(Notification notification) => Scheduled[notification.Id] = notification;

        public void Cancel(int id) => Scheduled.Remove(id);

        public void Release() { }
    }
}
