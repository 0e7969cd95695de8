namespace Orvane.Game;

// Sends records about units to the other players in the room. Nothing is sent if the screen doesn't use the network, or
// if the player isn't in a room.
public partial class KQ_OBJBase
{
    /// <summary>As the receiver of a record: all players in the room.</summary>
    protected internal const long EveryoneInRoom = 0;

    /// <summary>The connection to the room. Null if the screen doesn't use the network or isn't connected.</summary>
    protected internal KQ_Session? RoomSession => KQ_UIBase.a_bCanUseNET ? CheckSession(GROUP_TYPE.GAME_ROOM) : null;

    /// <summary>Returns the session for this kind of room, or null if it is not connected.</summary>
    public virtual KQ_Session? CheckSession(GROUP_TYPE eType) =>
        KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(eType) is { a_bReady: true } vSession ? vSession : null;

    public virtual void SendCC_ARENAGIVEUP(CC_ARENAGIVEUP vRecord) =>
        RoomSession?.SendCS_BROADCASTING(EveryoneInRoom, vRecord);

    public virtual void SendCC_CHAR_UNIT(CC_UNIT_DATA? vDATA, long lUnitID, bool bAuto) =>
        RoomSession?.SendCS_BROADCASTING(EveryoneInRoom, new CC_CHAR_UNIT(vDATA, lUnitID, bAuto));

    /// <summary>Tells the other players that a unit has appeared or has been removed.</summary>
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

    /// <summary>Sends the corrected home position of a unit.</summary>
    /// <param name="lTargetID">Account number of the receiver, or <see cref="EveryoneInRoom"/>.</param>
    public virtual void SendCC_FIXLOCATION(CC_FIXLOCATION? vRecord, long lTargetID)
    {
        if (vRecord != null)
            RoomSession?.SendCS_BROADCASTING(lTargetID, vRecord);
    }
}
