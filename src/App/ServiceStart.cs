using Orvane.Desktop;
using Orvane.Game;
using Orvane.Service;

namespace Orvane.App;

/// <summary>
/// Starts the local service, or connects to the one that another game has started. If the service fails, at the start
/// or later, a window explains the reason and offers a solution.
/// </summary>
internal sealed class ServiceStart(Options options)
{
    private readonly AccountStore store = new(options.ServiceFolder);
    private readonly Task<ServiceLease> firstAttempt = ServiceLease.Join(options.ServiceFolder, Options.ContentFolder);

    // The window over the running game, and the solution that it offers. Null while the service works.
    private ServiceErrorScreen? errorScreen;
    private Remedy? remedy;

    // Applies the solution that the player has chosen. Null if nothing is being applied.
    private Task? change;
    private bool hasReplacedAccounts;

    /// <summary>Waits for the service at the start of the game. Returns null if the player gives up.</summary>
    /// <param name="window">See <see cref="StartupRetry.WaitFor"/>.</param>
    public ServiceLease? WaitForService(GameWindow? window) =>
        StartupRetry.WaitFor(
            window,
            firstAttempt,
            () => ServiceLease.Join(options.ServiceFolder, Options.ContentFolder),
            CreateRemedy
        );

    /// <summary>
    /// Runs in every frame of the game. Shows a message if the service has failed and could not be restarted, applies
    /// the solution that the player chooses, and continues the game when the service is back.
    /// </summary>
    public void Update(ServiceLease lease)
    {
        if (change != null)
        {
            if (change.IsCompleted)
                EndChange(lease);

            return;
        }

        if (remedy != null && errorScreen.OrNull() is { IsAnswered: true })
        {
            change = Task.Run(remedy.Change ?? (() => { }));
            return;
        }

        var failure = lease.Failure;
        if (failure != null)
            ShowFailure(failure);
        else if (lease.IsHeld && (errorScreen.Exists() || hasReplacedAccounts))
            ContinueGame();
    }

    /// <summary>Lets the service start again as soon as the solution has been applied.</summary>
    private void EndChange(ServiceLease lease)
    {
        if (remedy?.Change != null && change!.IsCompletedSuccessfully)
            hasReplacedAccounts = true;

        change = null;
        remedy = null;
        lease.RetryNow();
    }

    /// <summary>Shows why the service has failed, in a popup over the current screen.</summary>
    private void ShowFailure(ServiceException failure)
    {
        bool isAlreadyShown = errorScreen.OrNull() is { IsAnswered: false };
        var screen = KQ_UIBase.a_vCurrentUI.OrNull();
        if (isAlreadyShown || KQ_ResMGR.a_inst.a_bIsSwitching || screen == null)
            return;

        Log.Error($"The local service has gone: {failure.Message}");
        errorScreen = errorScreen.OrNull() ?? screen.AddPopup<ServiceErrorScreen>(ServiceErrorScreen.Template);
        remedy = CreateRemedy(failure);
        if (errorScreen.Exists())
            remedy.ShowOn(errorScreen);
    }

    /// <summary>
    /// Closes the popup when the service is back. If the accounts were replaced, starts the game again.
    /// </summary>
    private void ContinueGame()
    {
        if (errorScreen.Exists())
            KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(errorScreen.Owner);

        errorScreen = null;
        remedy = null;

        // After a backup was restored, the service has other data than the game, so the player must log in again.
        if (hasReplacedAccounts)
        {
            hasReplacedAccounts = false;
            KQ_ResMGR.a_inst.Restart();
        }
    }

    /// <summary>
    /// Explains a failure of the service. If its data is damaged, offers to restore the last backup, or to start with a
    /// new account if there is no backup.
    /// </summary>
    private Remedy CreateRemedy(Exception failure)
    {
        var error = ServiceException.ErrorOf(failure);
        string detail = $"{options.ServiceFolder}\n{failure.Message}";
        if (error != ServiceError.DamagedData)
            return new Remedy(Localization.Get($"text_key_trouble_{error}"), detail);

        var backupDate = store.BackupDate;
        if (backupDate == null)
        {
            string damagedAdvice = Localization.Get("text_key_trouble_DamagedData");
            return new Remedy(damagedAdvice, detail, "text_key_trouble_afresh", store.StartOver);
        }

        string backupAdvice = Localization.Format("text_key_trouble_spare", $"{backupDate:yyyy-MM-dd HH:mm}");
        return new Remedy(backupAdvice, detail, "text_key_trouble_restore", store.RestoreBackup);
    }
}
