namespace Orvane.Game;

// The account may be loaded anew under an open screen: after a lost answer, or when the player has agreed to it.
public partial class KQ_UIBase
{
    private int m_iShownLoad = Account.a_iLoads;

    /// <summary>What is shown now is about to be replaced by <see cref="OnReloaded"/>.</summary>
    protected bool IsBehindReload => m_iShownLoad != Account.a_iLoads;

    /// <summary>What has taken the input away, such as an effect, gives it back first.</summary>
    protected virtual bool CanFollowReload => Account.IsSyncAPI() && m_vUICamera.OrNull() is not { Enabled: false };

    /// <summary>
    /// Shows the account's new values. What the player has chosen stays chosen: a hero, item, skill or costume that he
    /// still has is the same object as before. Only what he no longer has must be let go.
    /// </summary>
    protected virtual void OnReloaded() { }

    private void FollowReload()
    {
        if (!IsBehindReload || !CanFollowReload)
            return;

        m_iShownLoad = Account.a_iLoads;
        OnReloaded();
    }
}
