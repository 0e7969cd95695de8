namespace Orvane.Game;

// The defend requests and object actions of a frame leave together at its end. What finds no room to go to is dropped.
public partial class KQ_UIBaseMMO
{
    private const int MostInPacket = 30;

    private Action? m_vSendListPacket;

    public override void AddCS_DEFEND_REQ(CS_DEFEND_REQ vRecord) => m_vDefendPackets.Add(vRecord);

    public override void AddCS_OBJACTION(CS_OBJACTION vRecord) => m_vObjActPackets.Add(vRecord);

    public virtual void SendCS_DEFENDLIST_REQ() =>
        Flush(m_vDefendPackets, static vRequests => new CS_DEFENDLIST_REQ(vRequests));

    public virtual void SendCS_OBJACTIONLIST() =>
        Flush(m_vObjActPackets, static vActions => new CS_OBJACTIONLIST
        {
            lstObjAction = [.. vActions.Select(vAction => vAction.Make()).OfType<CPacket>()],
        });

    private void SendListPacket()
    {
        SendCS_DEFENDLIST_REQ();
        SendCS_OBJACTIONLIST();
    }

    private void Flush<T>(List<T> vQueue, Func<T[], CS_MESSAGE> vPack)
    {
        if (vQueue.Count == 0 || !a_bCanUseNET)
            return;

        if (RoomSession is { } vRoom)
        {
            foreach (var vChunk in vQueue.Chunk(MostInPacket))
                vPack(vChunk).Send(vRoom);
        }

        vQueue.Clear();
    }
}
