namespace Orvane.Game;

// Requests that are collected during a frame and sent together at its end: changes of health, and states of monsters
// and level scripts. While the connection is lost, they are dropped.
public partial class KQ_UIBaseMMO
{
    /// <summary>Most requests in one packet.</summary>
    private const int MostInPacket = 30;

    public override void AddCS_DEFEND_REQ(CS_DEFEND_REQ vRecord) => m_vDefendPackets.Add(vRecord);

    public override void AddCS_OBJACTION(CS_OBJACTION vRecord) => m_vObjActPackets.Add(vRecord);

    public virtual void SendCS_DEFENDLIST_REQ() =>
        SendAll(m_vDefendPackets, static vRequests => new CS_DEFENDLIST_REQ(vRequests));

    public virtual void SendCS_OBJACTIONLIST() =>
        SendAll(m_vObjActPackets, static vActions => new CS_OBJACTIONLIST
        {
            lstObjAction = [.. vActions.Select(vAction => vAction.Make()).OfType<CPacket>()],
        });

    private void SendListPacket()
    {
        SendCS_DEFENDLIST_REQ();
        SendCS_OBJACTIONLIST();
    }

    /// <summary>Sends the collected requests in as few packets as possible, and clears the list.</summary>
    private void SendAll<T>(List<T> vRequests, Func<T[], CS_MESSAGE> vCreatePacket)
    {
        // On a screen without a room, the requests stay in the list.
        if (vRequests.Count == 0 || !a_bCanUseNET)
            return;

        // While the connection is lost, the requests are dropped.
        if (RoomSession is { } vRoom)
        {
            foreach (var vChunk in vRequests.Chunk(MostInPacket))
                vCreatePacket(vChunk).Send(vRoom);
        }

        vRequests.Clear();
    }
}
