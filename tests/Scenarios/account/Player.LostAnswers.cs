using Orvane.Service;

namespace Orvane.Scenarios;

public partial class Player
{
    /// <summary>
    /// Runs an action that sends the call, loses the reply and ignores the error message. The service has made the
    /// change.
    /// </summary>
    public Player LoseReply(FaultInjection faults, KQ_API call, Action act)
    {
        faults.Fail(call, Fault.Lost, times: 2);
        Client.MakeCurrent();
        act();

        // A skill call shows no error message, but marks the account as out of sync at once.
        string ignore = Text("text_key_ui_ignore");
        WaitFor(() => CanTap(ignore) || !Account.a_bDBSync);
        if (Account.a_bDBSync)
            this.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
        WaitFor(() => !Account.m_bAPIProcess);
        return this;
    }

    /// <summary>Sends another call, and agrees to reload the account.</summary>
    public Player AcceptReload()
    {
        Account.Start(Account.DoAPI_LOAD_RESOURCE(null));
        this.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        WaitFor(() => Account.IsSyncAPI(), FramesToAScene);
        WaitUntilIdle().Wait(1);
        return this;
    }
}
