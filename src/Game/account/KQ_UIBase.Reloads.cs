namespace Orvane.Game;

// Shows the new values when the account is loaded again while a screen is open. That happens after a lost reply.
public partial class KQ_UIBase
{
    // The load whose values this screen shows. See KQ_AccountCtrl.a_iLoadCount.
    private int m_iShownLoad = Account.a_iLoadCount;

    /// <summary>True if the account was loaded again, but the screen does not show the new values yet.</summary>
    protected bool IsReloadPending => m_iShownLoad != Account.a_iLoadCount;

    /// <summary>
    /// True if the screen can show the new values now. It waits while a request is running or the input is off, for
    /// example during an animation.
    /// </summary>
    protected virtual bool CanShowReload => Account.IsSyncAPI() && m_vUICamera.OrNull() is not { Enabled: false };

    /// <summary>
    /// Shows the new values of the account. Heroes, items, skills and costumes that the player still has are the same
    /// objects as before, so they can stay selected. Overrides must deselect only what the player no longer has.
    /// </summary>
    protected virtual void OnReloaded() { }

    private void ShowReloadIfPossible()
    {
        if (!IsReloadPending || !CanShowReload)
            return;

        m_iShownLoad = Account.a_iLoadCount;
        OnReloaded();
    }
}
