using Orvane.Desktop;
using Orvane.Game;
using Orvane.Service;

namespace Orvane.App;

/// <summary>
/// Starts or joins the local service. While that fails, at the start or in the midst of play, the window says why and
/// what can be done.
/// </summary>
internal sealed class ServiceStart(Options options)
{
    private readonly AccountStore store = new(options.ServiceFolder);
    private readonly Task<ServiceLease> joining = ServiceLease.Join(options.ServiceFolder, Options.ContentFolder);
    private ServiceErrorScreen? board;
    private Remedy? remedy;
    private Task? change;
    private bool accountsReplaced;

    /// <summary>Null when the player gives up.</summary>
    public ServiceLease? Await(GameWindow? window) =>
        StartupRetry.Insist(
            window,
            joining,
            () => ServiceLease.Join(options.ServiceFolder, Options.ContentFolder),
            Explain
        );

    /// <summary>
    /// In every frame of play: tells of a service that has gone for good, and goes on once it is back.
    /// </summary>
    public void Watch(ServiceLease lease)
    {
        if (change is { IsCompleted: false })
            return;
        if (change != null)
        {
            accountsReplaced |= remedy?.Change != null && change.IsCompletedSuccessfully;
            (change, remedy) = (null, null);
            lease.RetryNow();
        }
        else if (remedy != null && board.OrNull() is { IsAnswered: true })
        {
            change = Task.Run(remedy.Change ?? (() => { }));
        }
        else if (lease.Failure is { } failure)
        {
            Tell(failure);
        }
        else if (lease.IsHeld && (board.Exists() || accountsReplaced))
        {
            GoOn();
        }
    }

    private void Tell(ServiceException failure)
    {
        if (
            board.OrNull() is { IsAnswered: false }
            || KQ_ResMGR.a_inst.a_bIsSwitching
            || KQ_UIBase.a_vCurrentUI.OrNull() is not { } screen
        )
        {
            return;
        }
        Log.Error($"The local service has gone: {failure.Message}");
        board = board.OrNull() ?? screen.AddPopup<ServiceErrorScreen>(ServiceErrorScreen.Template);
        remedy = Explain(failure);
        if (board.Exists())
            remedy.ShowOn(board);
    }

    private void GoOn()
    {
        if (board.Exists())
            KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(board.Owner);
        (board, remedy) = (null, null);
        if (!accountsReplaced)
            return;

        // What the game holds of the account is no longer what the service has.
        accountsReplaced = false;
        KQ_ResMGR.a_inst.Restart();
    }

    private Remedy Explain(Exception failure)
    {
        var error = ServiceException.ErrorOf(failure);
        string detail = $"{options.ServiceFolder}\n{failure.Message}";
        if (error != ServiceError.DamagedData)
            return new(Localization.Get($"text_key_trouble_{error}"), detail);
        if (store.BackupDate is not { } date)
        {
            return new(
                Localization.Get("text_key_trouble_DamagedData"),
                detail,
                "text_key_trouble_afresh",
                store.StartOver
            );
        }
        string advice = Localization.Format("text_key_trouble_spare", $"{date:yyyy-MM-dd HH:mm}");
        return new(advice, detail, "text_key_trouble_restore", store.RestoreBackup);
    }
}
