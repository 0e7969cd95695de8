namespace Orvane.Game;

// A mercenary stays with his host, and goes when there is none.
public partial class KQ_UIBaseMMO
{
    // His scene may load more slowly.
    private const float SecondsToAwaitHost = 20;

    protected virtual void OnHostGone() { }

    /// <summary>He may have left while his mercenary was on the way, or had lost the connection, and nobody tells of it then.</summary>
    private IEnumerator AwaitHost()
    {
        yield return Wait.Seconds(SecondsToAwaitHost);
        if (KQ_ResMGR.a_inst is { a_eMercenaryType: not KQ_MercenaryType.None, a_lMercenaryHost: > 0 and var lHost }
            && CheckSession(GROUP_TYPE.GAME_ROOM) != null && !FindCHAR(lHost).Exists())
            OnHostGone();
    }
}
