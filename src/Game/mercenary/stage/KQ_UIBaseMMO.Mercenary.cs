namespace Orvane.Game;

// A mercenary leaves the stage when the player who has hired them, the "host", is gone.
public partial class KQ_UIBaseMMO
{
    protected const string HostGoneKey = "text_key_mercenary_host_gone";

    /// <summary>
    /// Seconds that a mercenary waits in a new stage for the host, whose scene may take longer to load.
    /// </summary>
    private const float SecondsToArrive = 20;

    /// <summary>
    /// Seconds that a mercenary waits for a host who has left the running stage. A host who has lost the connection for
    /// a moment is back by then. It must not be longer, because a dead mercenary is soon taken out of the stage.
    /// </summary>
    private const float SecondsToReturn = 5;

    /// <summary>
    /// True if the player's hero is hired, but the host is not in this stage. False once the player has taken the hero
    /// back.
    /// </summary>
    private bool IsHostMissing
    {
        get
        {
            bool bIsRegistered = KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None;
            long lHostID = KQ_ResMGR.a_inst.a_lMercenaryHost;
            return bIsRegistered && lHostID > 0 && !FindCHAR(lHostID).Exists();
        }
    }

    /// <summary>Called when the host of the player's hero has left the stage for good.</summary>
    protected virtual void OnHostGone() { }

    /// <summary>
    /// Waits for the host to return when the room has reported that they left. The room sends the same message for a
    /// player who has only lost the connection for a moment.
    /// </summary>
    protected void WaitForHostToReturn() => Start(LeaveIfHostIsMissing(SecondsToReturn));

    /// <summary>
    /// Waits for the host and calls <see cref="OnHostGone"/> if they don't arrive in time. This also notices a host who
    /// left while the mercenary was loading the stage or was disconnected, because the room does not report that later.
    /// </summary>
    private IEnumerator LeaveIfHostIsMissing(float fSeconds)
    {
        do
        {
            yield return null;
            fSeconds -= Time.Delta;
        } while (fSeconds > 0 && IsHostMissing);

        if (IsHostMissing && CheckSession(GROUP_TYPE.GAME_ROOM) != null)
            OnHostGone();
    }
}
