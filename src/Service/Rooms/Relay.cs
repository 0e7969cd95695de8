using System.Numerics;

namespace Orvane.Service;

/// <summary>
/// Passes on what players tell each other in a room: their movements, hits, chat lines, and the state of shared
/// objects. The sender receives each record too, because a game plays its own actions only when they come back from the
/// room. Every record is checked and corrected first.
/// </summary>
internal static class Relay
{
    private const byte Character = (byte)KQ_UnitType.Char;
    private const int MaxHealthMessagesPerPacket = 30;

    /// <summary>
    /// Passes on a record with which the sender's game tells others what its hero does. It goes to everybody in the
    /// room, or to one player.
    /// </summary>
    [Receives(CS_PROTOCOL.CS_BROADCASTING)]
    public static void Broadcast(RoomMember sender, CPacket packet)
    {
        // 0 stands for everybody in the room.
        long receiver = CS_BROADCASTING.GetTarget(packet);
        bool isForOnePlayer = receiver > 0;
        short recordType = packet.GetSubData();
        var record = packet.ReadComplete(new CS_BROADCASTING(recordType)).sub;
        if (!MaySend(sender, record))
            throw Refusal.BadRequest("Its record is about somebody else.");
        if (record is CC_ENTER enter)
            CheckRateOfEntering(sender, enter, isForOnePlayer);

        // A manipulated game could claim another name, team or health.
        CorrectRecord(record, sender);

        // Hits are only possible near this position.
        NotePosition(record, sender);

        // Players who write too fast get a notice instead.
        if (record is CC_CHAT line && !Chat.TryPrepareLine(sender, line))
            return;

        // The rules of the room can correct a record, such as the score of a hero, or stop one that has no effect, such
        // as giving up a duel that is over.
        if (!sender.Room.Rules.TryPrepareRelay(sender, record))
            return;

        sender.Room.Send(new CS_BROADCASTING(record).ToPacket(), receiver);

        // The receiver may have just lost the connection. The rules can keep the record for them, such as the answer to
        // a challenge.
        if (isForOnePlayer)
            sender.Room.Rules.OnPrivateRecord(receiver, record);
    }

    [Receives(CS_PROTOCOL.CS_OBJACTION)]
    public static void UpdateObject(RoomMember sender, CPacket packet) =>
        UpdateObjects(sender, new CS_OBJACTIONLIST { lstObjAction = [packet] });

    /// <summary>Stores the new states of monsters, triggers and actions, and passes the accepted ones on.</summary>
    [Receives]
    public static void UpdateObjects(RoomMember sender, CS_OBJACTIONLIST request)
    {
        CheckRate(sender, CS_PROTOCOL.CS_OBJACTIONLIST, request.lstObjAction.Count);
        List<ObjectAction> accepted = [];
        foreach (var action in request.lstObjAction.Select(ObjectAction.Read))
        {
            // A game only reports monsters that it controls itself.
            bool isFromOtherGame = action?.Record is CC_UNIT unit && unit.m_vDATA.m_lHostID != sender.Account;
            if (action != null && !isFromOtherGame && sender.Room.Objects.TryUpdate(action))
                accepted.Add(action);
        }

        foreach (var packet in ObjectAction.PackIntoLists(accepted))
            sender.Room.Send(packet);
    }

    /// <summary>
    /// Sends the state of the room to a player who has entered or come back: what monsters, triggers and actions did
    /// last. From then on the player takes part in the fight.
    /// </summary>
    [Receives]
    public static void SendRoomState(RoomMember sender, CS_OBJACT_LIST_REQ request)
    {
        var room = sender.Room;
        bool isReconnect = sender.JoinRequest.IsReconnect;
        if (isReconnect)
        {
            // This player's game still has the units with their old health. Send the new health first. Otherwise units
            // that have died would vanish without dying.
            foreach (var messages in room.Fight.GetHealthMessagesFor(sender).Chunk(MaxHealthMessagesPerPacket))
                sender.Connection.Send(new CS_DEFENDLIST_ACK { lstDefend = [.. messages] });
        }

        // The script of a level can wait until everybody has seen a monster die. So players who come back also get the
        // dead monsters. Players who enter get only the living ones.
        foreach (var packet in ObjectAction.PackIntoLists(room.Objects.GetLastActions(includeDead: isReconnect)))
            sender.Connection.Send(packet);
        sender.Connection.Send(new CS_OBJACT_LIST_ACK());
        if (!sender.IsReady)
            LetTakePart(sender);

        // The end of the fight comes last, because a game ignores all rewards after it.
        if (room.Rules.IsOver)
            sender.Connection.Send(new CS_THEEND_ACK());
    }

    /// <summary>
    /// Lets a player take part in the fight. If the room was waiting for somebody whose game can spawn monsters, it can
    /// ask this one now.
    /// </summary>
    private static void LetTakePart(RoomMember member)
    {
        member.IsReady = true;
        member.Room.Rules.OnReady(member);
        member.Room.Rules.RequestDueSpawns();
    }

    [Receives]
    public static void ApplyHit(RoomMember sender, CS_DEFEND_REQ request)
    {
        var confirmation = sender.Room.Fight.ApplyRequest(sender, request);
        if (confirmation != null)
            sender.Room.Send(confirmation);
        sender.Room.Fight.ReportDeaths();
    }

    [Receives]
    public static void ApplyHits(RoomMember sender, CS_DEFENDLIST_REQ request)
    {
        CheckRate(sender, CS_PROTOCOL.CS_DEFENDLIST_REQ, request.lstDefend.Count);
        var fight = sender.Room.Fight;
        var confirmations = request
            .lstDefend.Select(hit => fight.ApplyRequest(sender, hit))
            .OfType<CS_DEFEND_ACK>()
            .ToList();
        if (confirmations.Count > 0)
            sender.Room.Send(new CS_DEFENDLIST_ACK { lstDefend = confirmations });
        fight.ReportDeaths();
    }

    /// <summary>
    /// Limits how often a hero may enter. All games reply to a player who enters by introducing their own heroes to
    /// that player. This limit does not apply to these replies.
    /// </summary>
    private static void CheckRateOfEntering(RoomMember sender, CC_ENTER enter, bool isForOnePlayer)
    {
        bool asksForReplies = enter.m_bReply;
        bool isReply = isForOnePlayer && !asksForReplies;
        if (!isReply)
            CheckRate(sender, CS_PROTOCOL.CS_BROADCASTING, count: 1);
    }

    /// <summary>Refuses a message if the player has sent too many entries of such lists.</summary>
    private static void CheckRate(RoomMember sender, CS_PROTOCOL list, int count)
    {
        bool isAllowed = sender.Server.RateLimitOf(sender.Account).TryAddEntries(list, count);
        if (!isAllowed)
            throw Refusal.BadRequest(MessageRateLimit.Exceeded);
    }

    /// <summary>A player may only send records about the own hero and bots, and a few that are about no unit.</summary>
    private static bool MaySend(RoomMember sender, CC_RECORD record)
    {
        var fight = sender.Room.Fight;
        return record switch
        {
            CC_CHAT chat => chat.m_lUnitID == 0 || chat.m_lUnitID == sender.Account,
            CC_RUN_TO run => run.m_btUnitType != Character || fight.IsUnitOf(sender, run.m_lUnitID),
            CC_BATTLEFIELDINFO or CC_SUBJUGATE_INFO => true,
            _ => FindUnitId(record) is { } unitId && fight.IsUnitOf(sender, unitId),
        };
    }

    /// <summary>
    /// Returns the hero or bot that a record is about, or null if players may not broadcast such a record.
    /// </summary>
    private static long? FindUnitId(CC_RECORD record) =>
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

    /// <summary>
    /// Overwrites what a game could claim falsely in a record: above all the player's name, and which player controls
    /// the hero.
    /// </summary>
    private static void CorrectRecord(CC_RECORD record, RoomMember sender)
    {
        string name = sender.Pass.Nickname;
        switch (record)
        {
            case CC_CHAT line:
                line.m_strNAME = name;
                break;
            case CC_JOYCMD step:
                // MaySend has only checked the id. With another type, a monster with the same id would move.
                step.m_btUnitTYPE = Character;
                break;
            case CC_CHAR_UNIT update:
                update.m_vDATA.m_lHostID = sender.Account;
                break;
            case CC_MELEE_WATCH watch:
                watch.m_strName = name;
                break;
            case CC_MELEE_BATTLE_REQUEST challenge:
                challenge.m_strName = name;
                break;
            case CC_MELEE_BATTLE_REQUEST_REPLY answer:
                answer.m_strName = name;
                break;
        }

        Appearance.CorrectClaims(record, sender);

        // MaySend has refused records about units of others, so this is a hero or bot of the sender, and in the room.
        if (record is CC_ENTER enter)
            CorrectEnterRecord(enter, sender, sender.Room.Fight.Heroes[enter.m_lUnitID]);
    }

    /// <summary>Corrects the player, team, name and health of a hero or bot that enters the room.</summary>
    private static void CorrectEnterRecord(CC_ENTER enter, RoomMember sender, Fighter hero)
    {
        enter.m_vDATA.m_lHostID = sender.Account;
        enter.m_btTEAM = hero.Team;
        enter.m_bBot = hero.IsBot;

        // The name of a bot contains the name of its host, such as "Shadow of Ann". The host's game has chosen the text
        // in its language, so it is kept.
        bool isBotName = hero.IsBot && enter.m_strNickName.Contains(sender.Pass.Nickname);
        if (!isBotName)
            enter.m_strNickName = sender.Pass.Nickname;

        bool isHealthKnown = hero.MaxHealth > 0;
        if (isHealthKnown)
        {
            // The hero may have been hit while this record was on its way.
            enter.m_vDATA.m_iHP = hero.Health;
        }
        else if (hero.IsBot && enter.m_vDATA.m_iHP > 0)
        {
            // A bot's health is only reported in this record. Players report their hero's with CS_DEFEND_REQ.
            hero.SetHealth(enter.m_vDATA.m_iHP, maxHealth: enter.m_vDATA.m_iHP);
        }
    }

    /// <summary>
    /// Notes the position of a hero or bot if the record has one, to check later whether hits are possible. Only
    /// CC_RUN_TO can also be about a monster.
    /// </summary>
    private static void NotePosition(CC_RECORD record, RoomMember sender)
    {
        switch (record)
        {
            case CC_JOYCMD step:
                SetPosition(step.m_lUnitID, step.m_fPosX, step.m_fPosY, step.m_fPosZ);
                break;
            case CC_RUN_TO { m_btUnitType: Character } run:
                SetPosition(run.m_lUnitID, run.m_fPosX, run.m_fPosY, run.m_fPosZ);
                break;
            case CC_CHAR_UNIT update:
                SetPositionFrom(update.m_lUnitID, update.m_vDATA);
                break;
            case CC_ENTER enter:
                SetPositionFrom(enter.m_lUnitID, enter.m_vDATA);
                break;
        }

        void SetPositionFrom(long unitId, CC_UNIT_DATA data) =>
            SetPosition(unitId, data.m_fPosX, data.m_fPosY, data.m_fPosZ);

        void SetPosition(long unitId, float x, float y, float z)
        {
            var hero = sender.Room.Fight.Heroes.GetValueOrDefault(unitId);
            hero?.SetPosition(new Vector3(x, y, z), sender.Service.Clock.Elapsed);
        }
    }
}
