namespace Orvane.Game;

// The defend requests of a frame leave together at its end.
public partial class KQ_UIBaseMMO
{
    private const int MostInPacket = 30;

    private Action? m_vSendListPacket;

    public override void AddCS_DEFEND_REQ(CS_DEFEND_REQ vRecord) => m_vDefendPackets.Add(vRecord);

    /// <summary>What finds no room to go to is dropped.</summary>
    public virtual void SendCS_DEFENDLIST_REQ()
    {
        if (m_vDefendPackets.Count == 0 || !a_bCanUseNET)
            return;

        if (RoomOfScreen is { } vRoom)
        {
            foreach (var vRequests in m_vDefendPackets.Chunk(MostInPacket))
                new CS_DEFENDLIST_REQ(vRequests).Send(vRoom);
        }

        m_vDefendPackets.Clear();
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        AtEndOfFrame(m_vSendListPacket ??= SendCS_DEFENDLIST_REQ);
    }
}
