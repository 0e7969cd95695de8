namespace Orvane.Game;

// A mercenary stays with his host, and goes when there is none.
public partial class KQ_UIBaseMMO
{
    protected const string HostGoneKey = "text_key_mercenary_host_gone";

    // His scene may load more slowly.
    private const float SecondsToArrive = 20;

    // A room that was lost for a moment is back by then. A fallen mercenary has not much longer before he is led away.
    private const float SecondsToReturn = 5;

    /// <summary>False for one who has taken his hero back.</summary>
    private bool LacksHost =>
        KQ_ResMGR.a_inst is { a_eMercenaryType: not KQ_MercenaryType.None, a_lMercenaryHost: > 0 and var lHost }
        && !FindCHAR(lHost).Exists();

    protected virtual void OnHostGone() { }

    /// <summary>
    /// The room tells alike of who has left and of who has lost the connection, and will be back in a moment.
    /// </summary>
    protected void MissHost() => Start(AwaitHost(SecondsToReturn));

    /// <summary>
    /// He may have left while his mercenary was on the way, or had lost the connection, and nobody tells of it then.
    /// </summary>
    private IEnumerator AwaitHost(float fSeconds)
    {
        do
        {
            yield return null;
            fSeconds -= Time.Delta;
        } while (fSeconds > 0 && LacksHost);

        if (LacksHost && CheckSession(GROUP_TYPE.GAME_ROOM) != null)
            OnHostGone();
    }
}
