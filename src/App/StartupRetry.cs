using Orvane.Desktop;
using Orvane.Game;
using Orvane.Service;

namespace Orvane.App;

/// <summary>What the window says of a failure, and what is done before the next attempt.</summary>
/// <param name="Key">The caption of the button that asks for <paramref name="Change"/>; none when trying again is
/// all.</param>
internal sealed record Remedy(string Advice, string Detail, string? Key = null, Action? Change = null)
{
    public void ShowOn(ServiceErrorScreen screen) => screen.Show(Advice, Detail, Key);
}

/// <summary>For whatever a start can't do without.</summary>
internal static class StartupRetry
{
    // Most starts are through with it sooner, and show nothing of it.
    private static readonly TimeSpan QuietWait = TimeSpan.FromSeconds(2);

    /// <summary>
    /// Gives what the attempt has brought. After each failure the window says why; null when the player gives up.
    /// </summary>
    /// <param name="window">None in a run that nobody watches, which fails at once.</param>
    /// <param name="again">Makes the next attempt, beside the window's frames.</param>
    public static T? Insist<T>(
        GameWindow? window,
        Task<T> attempt,
        Func<Task<T>> again,
        Func<Exception, Remedy> explain
    )
        where T : class
    {
        while (window == null || HasEnded(window, attempt))
        {
            try
            {
                return attempt.GetAwaiter().GetResult();
            }
            catch (Exception failure)
                when (window != null && failure is IOException or UnauthorizedAccessException or InvalidDataException)
            {
                Log.Error($"The game can't start: {failure.Message}");
                if (Ask(window!, failure, again, explain) is not { } next)
                    return null;
                attempt = next;
            }
        }

        return null;
    }

    /// <summary>Waits in a window that says so and can be closed. False once the player has closed it.</summary>
    private static bool HasEnded(GameWindow window, Task attempt)
    {
        if (Task.WaitAny([attempt], QuietWait) < 0)
        {
            Open().TryAgain();
            window.Run(() => !attempt.IsCompleted);
        }

        return attempt.IsCompleted;
    }

    private static ServiceErrorScreen Open()
    {
        ShippedContent.LoadTexts(DesktopDevice.SystemLanguage() == DeviceLanguage.Korean ? "한국어" : "English");
        Scenes.Load(ServiceErrorScreen.SceneName);
        return Scenes.Find<ServiceErrorScreen>()!;
    }

    private static Task<T>? Ask<T>(
        GameWindow window,
        Exception failure,
        Func<Task<T>> again,
        Func<Exception, Remedy> explain
    )
    {
        var screen = Open();
        var remedy = explain(failure);
        remedy.ShowOn(screen);
        Task<T>? next = null;
        window.Run(() =>
        {
            next ??= screen.IsAnswered ? Task.Run(Apply) : null;
            return next is not { IsCompleted: true };
        });
        return next is { IsCompleted: true } ? next : null;

        Task<T> Apply()
        {
            remedy.Change?.Invoke();
            return again();
        }
    }
}
