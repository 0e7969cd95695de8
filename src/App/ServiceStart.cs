using Orvane.Desktop;
using Orvane.Game;
using Orvane.Service;

namespace Orvane.App;

/// <summary>Starts or joins the local service. While that fails, the window says why and lets the player try again.</summary>
internal sealed class ServiceStart(Options options)
{
    private readonly AccountStore store = new(options.ServiceFolder);
    private Task<ServiceLease> joining = ServiceLease.Join(options.ServiceFolder, Options.ContentFolder);

    public static ServiceTroubleScreen OpenTroubleScreen()
    {
        ShippedContent.LoadTexts(DesktopDevice.SystemLanguage() == DeviceLanguage.Korean ? "한국어" : "English");
        Scenes.Load(ServiceTroubleScreen.SceneName);
        return Scenes.Find<ServiceTroubleScreen>()!;
    }

    /// <summary>Null when the player gives up.</summary>
    /// <param name="window">None in a run that nobody watches, which fails at once.</param>
    public ServiceLease? Await(GameWindow? window)
    {
        while (true)
        {
            try
            {
                return joining.GetAwaiter().GetResult();
            }
            catch (Exception failure) when (window != null && failure is IOException or UnauthorizedAccessException)
            {
                if (!AskAndRetry(window, failure))
                    return null;
            }
        }
    }

    private bool AskAndRetry(GameWindow window, Exception failure)
    {
        Log.Error($"The local service could not start: {failure.Message}");
        var trouble = ServiceFailure.TroubleOf(failure);
        var spareDate = trouble == ServiceTrouble.DamagedData ? store.SpareDate : null;
        var screen = OpenTroubleScreen();
        string advice = spareDate == null
            ? Localization.Get($"text_key_trouble_{trouble}")
            : Localization.Format("text_key_trouble_spare", $"{spareDate:yyyy-MM-dd HH:mm}");
        screen.Show(advice, $"{options.ServiceFolder}\n{failure.Message}", offersRestore: spareDate != null);

        Task<ServiceLease>? attempt = null;
        window.Run(() =>
        {
            attempt ??= screen.IsAnswered ? Task.Run(() => Retry(restore: spareDate != null)) : null;
            return attempt is not { IsCompleted: true };
        });
        joining = attempt ?? joining;
        return attempt is { IsCompleted: true };
    }

    private Task<ServiceLease> Retry(bool restore)
    {
        if (restore)
            store.RestoreSpare();
        return ServiceLease.Join(options.ServiceFolder, Options.ContentFolder);
    }
}
