using Orvane.Desktop;
using Orvane.Game;
using Orvane.Service;

namespace Orvane.App;

/// <summary>Explains a failure to the player, and says what can be done about it.</summary>
/// <param name="Advice">What has happened and what the player can do.</param>
/// <param name="Detail">The technical reason.</param>
/// <param name="Key">Text key for the button that runs <paramref name="Change"/>. Null if there is only "Try
/// again".</param>
/// <param name="Change">Runs before the next attempt if the player wants it, such as restoring a backup.</param>
internal sealed record Remedy(string Advice, string Detail, string? Key = null, Action? Change = null)
{
    public void ShowOn(ServiceErrorScreen screen) => screen.Show(Advice, Detail, Key);
}

/// <summary>Repeats a step of the start until it succeeds or the player gives up.</summary>
internal static class StartupRetry
{
    // Most steps are faster. Until then, the window shows no waiting screen.
    private static readonly TimeSpan WaitWithoutScreen = TimeSpan.FromSeconds(2);

    /// <summary>
    /// Waits for a step and returns its result. If the step fails, the window shows the reason, and the player can try
    /// again. Returns null if the player closes the window instead.
    /// </summary>
    /// <param name="window">The game's window. Null in automatic runs, in which a failure is thrown at once.</param>
    /// <param name="attempt">The step, which is already running.</param>
    /// <param name="startAgain">Starts the step once more. Runs on another thread.</param>
    /// <param name="explain">Creates the message for a failure.</param>
    public static T? WaitFor<T>(
        GameWindow? window,
        Task<T> attempt,
        Func<Task<T>> startAgain,
        Func<Exception, Remedy> explain
    )
        where T : class
    {
        if (window == null)
            return attempt.GetAwaiter().GetResult();

        while (WaitForEnd(window, attempt))
        {
            try
            {
                return attempt.GetAwaiter().GetResult();
            }
            catch (Exception failure)
                when (failure is IOException or UnauthorizedAccessException or InvalidDataException)
            {
                Log.Error($"The game can't start: {failure.Message}");
                var nextAttempt = AskToTryAgain(window, failure, explain, startAgain);
                if (nextAttempt == null)
                    return null;

                attempt = nextAttempt;
            }
        }

        return null;
    }

    /// <summary>
    /// Waits until a step has succeeded or failed. If that takes long, the window shows a waiting screen. Returns false
    /// if the player closes the window.
    /// </summary>
    private static bool WaitForEnd(GameWindow window, Task attempt)
    {
        bool hasEnded = Task.WaitAny([attempt], WaitWithoutScreen) >= 0;
        if (!hasEnded)
        {
            OpenScreen().TryAgain();
            window.Run(() => !attempt.IsCompleted);
        }

        return attempt.IsCompleted;
    }

    private static ServiceErrorScreen OpenScreen()
    {
        // The player's language is not known before the game has started, so this uses the language of the system.
        ShippedContent.LoadTexts(DesktopDevice.SystemLanguage() == DeviceLanguage.Korean ? "한국어" : "English");
        Scenes.Load(ServiceErrorScreen.SceneName);
        return Scenes.Find<ServiceErrorScreen>()!;
    }

    /// <summary>
    /// Shows why a step has failed, until the player tries again and that attempt has ended. Returns the attempt, or
    /// null if the player closes the window.
    /// </summary>
    private static Task<T>? AskToTryAgain<T>(
        GameWindow window,
        Exception failure,
        Func<Exception, Remedy> explain,
        Func<Task<T>> startAgain
    )
    {
        // The screen comes first, because it loads the texts that the explanation consists of.
        var screen = OpenScreen();
        var remedy = explain(failure);
        remedy.ShowOn(screen);

        Task<T>? nextAttempt = null;
        window.Run(() =>
        {
            if (nextAttempt == null && screen.IsAnswered)
                nextAttempt = Task.Run(ApplyAndStart);

            bool hasEnded = nextAttempt is { IsCompleted: true };
            return !hasEnded;
        });
        return nextAttempt is { IsCompleted: true } ? nextAttempt : null;

        Task<T> ApplyAndStart()
        {
            remedy.Change?.Invoke();
            return startAgain();
        }
    }
}
