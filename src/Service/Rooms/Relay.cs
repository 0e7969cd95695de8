using System.Numerics;

namespace Orvane.Service;

/// <summary>
/// Passes players' records on. The sender gets them too, because a client plays its own actions when their echo
/// arrives. What goes out is always written anew from the record that was checked.
/// </summary>
internal static class Relay
{
    private const byte Character = (byte)KQ_UnitType.Char;
    private const int MostLivesInOneMessage = 30;

    [Receives(CS_PROTOCOL.CS_BROADCASTING)]
    public static void Broadcast(RoomMember sender, CPacket packet)
    {
        long target = CS_BROADCASTING.GetTarget(packet);
        var record = packet.ReadWhole(new CS_BROADCASTING(packet.GetSubData())).sub;
        if (!SpeaksForItself(sender, record))
            throw Refusal.BadRequest("Its record is about somebody else.");
        // All other games introduce themselves to him in turn, and have to spare it for those who really arrive.
        if (record is CC_ENTER bundle && (bundle.m_bReply || target <= 0))
            AdmitEntries(sender, CS_PROTOCOL.CS_BROADCASTING, 1);
        Sign(record, sender);
        Follow(record, sender);
        if (
            (record is CC_CHAT line && !Chat.TryPrepareLine(sender, line))
            || !sender.Room.Rules.TryPrepareRelay(sender, record)
        )
        {
            return;
        }
        sender.Room.Send(new CS_BROADCASTING(record).ToPacket(), target);
        if (target > 0)
            sender.Room.Rules.OnPrivateRecord(target, record);
    }

    [Receives(CS_PROTOCOL.CS_OBJACTION)]
    public static void ActOnObject(RoomMember sender, CPacket packet) =>
        ActOnObjects(sender, new CS_OBJACTIONLIST { lstObjAction = [packet] });

    [Receives]
    public static void ActOnObjects(RoomMember sender, CS_OBJACTIONLIST request)
    {
        AdmitEntries(sender, CS_PROTOCOL.CS_OBJACTIONLIST, request.lstObjAction.Count);
        var accepted = request
            .lstObjAction.Select(ObjectAction.Read)
            .OfType<ObjectAction>()
            .Where(action => action.Record is not CC_UNIT unit || unit.m_vDATA.m_lHostID == sender.Account)
            .Where(sender.Room.Objects.Keep)
            .ToList();
        foreach (var batch in ObjectAction.InBatches(accepted))
            sender.Room.Send(batch);
    }

    [Receives]
    public static void ListObjects(RoomMember sender, CS_OBJACT_LIST_REQ request)
    {
        bool returns = sender.JoinRequest.IsReconnect;

        // What has fallen falls at his side too, before he hears that it has been taken away.
        foreach (var lives in returns ? sender.Room.Fight.LivesFor(sender).Chunk(MostLivesInOneMessage) : [])
            sender.Connection.Send(new CS_DEFENDLIST_ACK { lstDefend = [.. lives] });
        foreach (var batch in ObjectAction.InBatches(sender.Room.Objects.Current(withFallen: returns)))
            sender.Connection.Send(batch);
        sender.Connection.Send(new CS_OBJACT_LIST_ACK());
        if (!sender.IsReady)
        {
            sender.IsReady = true;
            sender.Room.Rules.Ready(sender);
            sender.Room.Rules.RequestDueSpawns();
        }

        // Last, since a game counts no earnings behind the end.
        if (sender.Room.Rules.IsOver)
            sender.Connection.Send(new CS_THEEND_ACK());
    }

    [Receives]
    public static void Defend(RoomMember sender, CS_DEFEND_REQ request)
    {
        if (sender.Room.Fight.Settle(sender, request) is { } confirmed)
            sender.Room.Send(confirmed);
        sender.Room.Fight.ReportFallen();
    }

    [Receives]
    public static void DefendAll(RoomMember sender, CS_DEFENDLIST_REQ request)
    {
        AdmitEntries(sender, CS_PROTOCOL.CS_DEFENDLIST_REQ, request.lstDefend.Count);
        var confirmed = request
            .lstDefend.Select(hit => sender.Room.Fight.Settle(sender, hit))
            .OfType<CS_DEFEND_ACK>()
            .ToList();
        if (confirmed.Count > 0)
            sender.Room.Send(new CS_DEFENDLIST_ACK { lstDefend = confirmed });
        sender.Room.Fight.ReportFallen();
    }

    private static void AdmitEntries(RoomMember sender, CS_PROTOCOL list, int count)
    {
        if (!sender.Server.AllowanceOf(sender.Account).AdmitsEntries(list, count))
            throw Refusal.BadRequest(MessageRateLimit.Exceeded);
    }

    private static bool SpeaksForItself(RoomMember sender, CC_RECORD record) =>
        record switch
        {
            CC_CHAT chat => chat.m_lUnitID == 0 || chat.m_lUnitID == sender.Account,
            CC_RUN_TO run => run.m_btUnitType != Character || sender.Room.Fight.Plays(sender, run.m_lUnitID),
            CC_BATTLEFIELDINFO or CC_SUBJUGATE_INFO => true,
            _ => UnitOf(record) is { } unit && sender.Room.Fight.Plays(sender, unit),
        };

    /// <summary>The player whom a record is about; none for a record that is never broadcast.</summary>
    private static long? UnitOf(CC_RECORD record) =>
        record switch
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

    /// <summary>Nobody appears under another's name, or makes another client the driver of his character.</summary>
    private static void Sign(CC_RECORD record, RoomMember sender)
    {
        string name = sender.Pass.Nickname;
        (record as CC_CHAT)?.m_strNAME = name;
        (record as CC_JOYCMD)?.m_btUnitTYPE = Character;
        (record as CC_CHAR_UNIT)?.m_vDATA.m_lHostID = sender.Account;
        (record as CC_MELEE_WATCH)?.m_strName = name;
        (record as CC_MELEE_BATTLE_REQUEST)?.m_strName = name;
        (record as CC_MELEE_BATTLE_REQUEST_REPLY)?.m_strName = name;
        Appearance.CorrectClaims(record, sender);
        if (record is CC_ENTER bundle)
            Sign(bundle, sender, sender.Room.Fight.Heroes[bundle.m_lUnitID]);
    }

    /// <summary>Notes where a hero or bot is, by his own player's word.</summary>
    private static void Follow(CC_RECORD record, RoomMember sender)
    {
        if (record is CC_JOYCMD step)
            Put(step.m_lUnitID, step.m_fPosX, step.m_fPosY, step.m_fPosZ);
        else if (record is CC_RUN_TO { m_btUnitType: Character } run)
            Put(run.m_lUnitID, run.m_fPosX, run.m_fPosY, run.m_fPosZ);
        else if (((record as CC_CHAR_UNIT)?.m_vDATA ?? (record as CC_ENTER)?.m_vDATA) is { } state)
            Put(UnitOf(record)!.Value, state.m_fPosX, state.m_fPosY, state.m_fPosZ);

        void Put(long unit, float x, float y, float z) =>
            sender.Room.Fight.Heroes.GetValueOrDefault(unit)?.PutAt(new Vector3(x, y, z), sender.Service.Clock.Elapsed);
    }

    private static void Sign(CC_ENTER bundle, RoomMember sender, Fighter hero)
    {
        (bundle.m_vDATA.m_lHostID, bundle.m_btTEAM, bundle.m_bBot) = (sender.Account, hero.Team, hero.IsBot);

        // A bot is named after its host, in the host's language.
        if (!hero.IsBot || !bundle.m_strNickName.Contains(sender.Pass.Nickname))
            bundle.m_strNickName = sender.Pass.Nickname;

        // The sender cannot know of the hits that were confirmed while his bundle was on its way.
        if (hero.MaxHealth > 0)
            bundle.m_vDATA.m_iHP = hero.Health;
        else if (hero.IsBot && bundle.m_vDATA.m_iHP > 0)
            hero.Reset(bundle.m_vDATA.m_iHP, bundle.m_vDATA.m_iHP);
    }
}
