namespace Orvane.Game;

// Unit records for the game room. Nothing is sent unless the screen uses the network and the room has been entered.
public partial class KQ_OBJBase
{
    protected internal const long EveryoneInRoom = 0;

    protected internal KQ_Session? RoomSession => KQ_UIBase.a_bCanUseNET ? CheckSession(GROUP_TYPE.GAME_ROOM) : null;

    /// <summary>The group's session if it is logged in.</summary>
    public virtual KQ_Session? CheckSession(GROUP_TYPE eType) =>
        KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(eType) is { a_bReady: true } vSession ? vSession : null;

    public virtual void SendCC_ARENAGIVEUP(CC_ARENAGIVEUP vRecord) =>
        RoomSession?.SendCS_BROADCASTING(EveryoneInRoom, vRecord);

    public virtual void SendCC_CHAR_UNIT(CC_UNIT_DATA? vDATA, long lUnitID, bool bAuto) =>
        RoomSession?.SendCS_BROADCASTING(EveryoneInRoom, new CC_CHAR_UNIT(vDATA, lUnitID, bAuto));

    public virtual void SendCC_UNIT(
        CC_UNIT_DATA? vDATA,
        Vector3 vBasePOS,
        long lUnitID,
        int iSpawnID,
        float fSpawnDELAY,
        bool bDeleted
    ) =>
        RoomSession?.SendCS_OBJACTION(
            KQ_NetOBJType.Unit,
            lUnitID,
            new CC_UNIT(vDATA)
            {
                m_fSpawnDELAY = fSpawnDELAY,
                m_iSpawnID = iSpawnID,
                m_bDeleted = bDeleted,
                m_fBaseX = vBasePOS.X,
                m_fBaseY = vBasePOS.Y,
                m_fBaseZ = vBasePOS.Z,
            }
        );

    /// <summary>Target 0 is the whole room.</summary>
    public virtual void SendCC_FIXLOCATION(CC_FIXLOCATION? vRecord, long lTargetID)
    {
        if (vRecord != null)
            RoomSession?.SendCS_BROADCASTING(lTargetID, vRecord);
    }
}
