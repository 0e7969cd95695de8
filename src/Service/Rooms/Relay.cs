namespace Orvane.Service;

/// <summary>
/// Passes players' records on. The sender gets them too, because a client plays its own actions when their echo arrives.
/// What goes out is always written anew from the record that was checked.
/// </summary>
internal static class Relay
{
    private const byte Character = (byte)KQ_UnitType.Char;

    [Receives(CS_PROTOCOL.CS_BROADCASTING)]
    public static void Broadcast(Member sender, CPacket packet)
    {
        long target = CS_BROADCASTING.GetTarget(packet);
        var record = packet.ReadWhole(new CS_BROADCASTING(packet.GetSubData())).sub;
        if (!SpeaksForItself(sender.Account, record))
            throw Refusal.BadRequest("Its record is about somebody else.");
        Sign(record, sender);
        sender.Group.Send(new CS_BROADCASTING(record).ToPacket(), target);
    }

    [Receives(CS_PROTOCOL.CS_OBJACTION)]
    public static void ActOnObject(Member sender, CPacket packet) => ActOnObjects(sender, new CS_OBJACTIONLIST { lstObjAction = [packet] });

    [Receives]
    public static void ActOnObjects(Member sender, CS_OBJACTIONLIST request)
    {
        var accepted = request.lstObjAction.Select(ObjectAction.Read).OfType<ObjectAction>()
            .Where(action => action.Record is not CC_UNIT unit || unit.m_vDATA.m_lHostID == sender.Account)
            .ToList();
        accepted.ForEach(sender.Group.Objects.Keep);
        foreach (var batch in ObjectAction.InBatches(accepted))
            sender.Group.Send(batch);
    }

    [Receives]
    public static void ListObjects(Member sender, CS_OBJACT_LIST_REQ request)
    {
        foreach (var batch in ObjectAction.InBatches(sender.Group.Objects.Current()))
            sender.Connection.Send(batch);
        sender.Connection.Send(new CS_OBJACT_LIST_ACK());
    }

    [Receives]
    public static void Defend(Member sender, CS_DEFEND_REQ request)
    {
        if (sender.Group.Objects.Settle(sender.Account, request))
            sender.Group.Send(Confirm(request).ToPacket());
    }

    [Receives]
    public static void DefendAll(Member sender, CS_DEFENDLIST_REQ request)
    {
        var confirmed = request.lstDefend.Where(hit => sender.Group.Objects.Settle(sender.Account, hit)).Select(Confirm).ToList();
        if (confirmed.Count > 0)
            sender.Group.Send(new CS_DEFENDLIST_ACK { lstDefend = confirmed }.ToPacket());
    }

    private static bool SpeaksForItself(long sender, CC_RECORD record) => record switch
    {
        CC_CHAT chat => chat.m_lUnitID == 0 || chat.m_lUnitID == sender,
        CC_RUN_TO run => run.m_btUnitType != Character || run.m_lUnitID == sender,
        CC_BATTLEFIELDINFO or CC_SUBJUGATE_INFO => true,
        _ => UnitOf(record) == sender,
    };

    /// <summary>The player whom a record is about; none for a record that is never broadcast.</summary>
    private static long? UnitOf(CC_RECORD record) => record switch
    {
        CC_ENTER about => about.m_lUnitID,
        CC_JOYCMD about => about.m_lUnitID,
        CC_CHAR_TRIGGER about => about.m_lUnitID,
        CC_CHAR_ACTION about => about.m_lUnitID,
        CC_CHAR_UNIT about => about.m_lUnitID,
        CC_FIXLOCATION about => about.m_lUnitID,
        CC_ARENAGIVEUP about => about.m_lUnitID,
        CC_EQUIPITEMINFO about => about.m_lUnitID,
        CC_GUILD_LEAGUE about => about.m_lUnitID,
        CC_MERCENARYSTATE about => about.lUnitID,
        CC_MERCENARY_TITLE about => about.m_lUnitID,
        CC_FREE_FIGHT_DATA about => about.m_lUnitID,
        CC_MELEE_WATCH about => about.m_lUnitID,
        CC_MELEE_BATTLE_REQUEST about => about.m_lUnitID,
        CC_MELEE_BATTLE_REQUEST_REPLY about => about.m_lUnitID,
        _ => null,
    };

    /// <summary>Nobody appears under another's name.</summary>
    private static void Sign(CC_RECORD record, Member sender)
    {
        string name = sender.Pass.Nickname;
        (record as CC_CHAT)?.m_strNAME = name;
        (record as CC_ENTER)?.m_strNickName = name;
        (record as CC_MELEE_WATCH)?.m_strName = name;
        (record as CC_MELEE_BATTLE_REQUEST)?.m_strName = name;
        (record as CC_MELEE_BATTLE_REQUEST_REPLY)?.m_strName = name;
    }

    private static CS_DEFEND_ACK Confirm(CS_DEFEND_REQ hit) => new()
    {
        m_btAction = hit.m_btAction,
        m_btAttackTYPE = hit.m_btAttackTYPE,
        m_lAttackHost = hit.m_lAttackHost,
        m_btTargetTYPE = hit.m_btTargetTYPE,
        m_lTargetID = hit.m_lTargetID,
        m_iDamage = hit.m_iDamage,
        m_btTeam = hit.m_btTeam,
        m_vDT = hit.m_vDT,
        m_vDV = hit.m_vDV,
        m_fFreeFightAttackRate = hit.m_fFreeFightAttackRate,
    };
}
