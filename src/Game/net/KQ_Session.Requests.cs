namespace Orvane.Game;

// Messages that the client can send, one method for each. None of them reports a failure: without a connection the
// message is lost, and the screen learns of that when the connection is closed.
public partial class KQ_Session
{
    /// <summary>Number of the account's game database, which the room passes on to other players.</summary>
    private static int GameDB => int.TryParse(Account.a_strGameDB, out int iGameDB) ? iGameDB : 0;

    /// <summary>
    /// Sends a change of a shared object to the room. The screen collects all changes of a frame and sends them
    /// together.
    /// </summary>
    public virtual void SendCS_OBJACTION(KQ_NetOBJType eObjTYPE, long lObjID, CC_RECORD vCC) =>
        CurrentScreen.OrNull()?.AddCS_OBJACTION(MakeObjAction(eObjTYPE, lObjID, vCC));

    /// <summary>
    /// Sends a message to one player. Without a target, sends it to all clients in the group, including this one.
    /// </summary>
    public virtual void SendCS_BROADCASTING(long lTargetID, CC_RECORD vCC)
    {
        var vMSG = new CS_BROADCASTING(vCC);
        if (lTargetID > 0)
            vMSG.SetTarget(lTargetID);
        vMSG.Send(this);
    }

    /// <summary>Tells the room that the player leaves, and closes the connection.</summary>
    public virtual void SendCS_LEAVE_REQ()
    {
        new CS_LEAVE_REQ { nGroupID = m_iPrevGroupID }.Send(this);
        DropConnection();
    }

    /// <summary>
    /// Closes the connection without telling the room, as if it had been lost. Can be called on any thread, so it must
    /// not use the game's objects.
    /// </summary>
    public void DropConnection()
    {
        ShutDown(bAtOnce: false);
        m_bConnect = false;
        m_bReady = false;
    }

    /// <summary>Logs in to the group of this session.</summary>
    /// <param name="lSeqNo">Number that the client has got at its last login, or 0.</param>
    public virtual void SendCS_LOGIN_REQ(long lSeqNo)
    {
        // The login to a plunder also names the guild that the player wants to attack.
        bool isAtPlunder =
            CurrentScreen.OrNull()?.a_eUITYPE == KQ_UITYPE.GuildUI || KQ_UIBase.CurrentMode is PlunderMode;
        new CS_LOGIN_REQ
        {
            eType = a_eType,
            lUserID = Account.a_lSerialNO,
            strName = Account.a_strNickName,
            nGroupID = a_iGroupID,
            nMapID = a_iMapID,
            bGameStarted = IsGameRoom && CurrentScreen.OrNull() is KQ_PlayUI { a_bGameStarted: true },
            nTerriGuildID = isAtPlunder ? unchecked((int)Account.a_lPlunderGuildID) : 0,
            nCSVersion = Constants.CS_VERSION,
            lSeqNo = lSeqNo,
            nGuildID = Account.a_vGuildPersonalInfo.a_iGuildNo,
        }.Send(this);
    }

    public virtual void SendCS_REALTIMERAIDSTART_REQ() => new CS_RAIDSTART_REQ().Send(this);

    public virtual void SendCS_PLUNDER_REQ(int iMapID, int iTerriGuildID) =>
        new CS_PLUNDER_REQ { iMapID = iMapID, iGuildNo = iTerriGuildID }.Send(this);

    /// <summary>
    /// Asks the room for the list of its objects. Only the game room has one, so other sessions do nothing.
    /// </summary>
    public virtual void SendCS_OBJACT_LIST_REQ() { }

    public virtual void SendCS_CHAT_REQ(GROUP_TYPE eType, string strChat, SHOW_TYPE eShowType, byte btGuild) =>
        new CS_CHAT_REQ
        {
            eType = eType,
            strChat = strChat,
            eShowType = eShowType,
            lUnitID = (CurrentScreen as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull()?.a_lUnitID ?? 0,
            btGuild = btGuild,
        }.Send(this);

    public virtual void SendCS_PVP_REQ(int nMapID, long lTargetID, int iArenaSerialNo) =>
        new CS_PVP_REQ
        {
            lTargetID = lTargetID,
            nMapID = nMapID,
            iArenaSerialNo = iArenaSerialNo,
        }.Send(this);

    public virtual void SendCS_CHANGEGROUP_REQ(int nGroupID, int nMapID, long lTargetID) =>
        new CS_CHANGEGROUP_REQ
        {
            nGroup = nGroupID,
            nMapID = nMapID,
            lTargetID = lTargetID,
        }.Send(this);

    public virtual void SendCS_GUILD_REQ(byte btAction, long lTarget, int iValue, string strName) =>
        new CS_GUILD_REQ
        {
            btAction = btAction,
            lTarget = lTarget,
            iValue = iValue,
            strName = strName,
        }.Send(this);

    public virtual void SendCS_RTDUEL_INVITE_REQ(long lTargetID) =>
        new CS_RTDUEL_INVITE_REQ { lTargetID = lTargetID }.Send(this);

    public virtual void SendCS_RTDUEL_ANSWER_REQ(byte btResult, long lTargetID, int iMapID) =>
        new CS_RTDUEL_ANSWER_REQ
        {
            btResult = btResult,
            lInvitorID = lTargetID,
            nMapID = iMapID,
        }.Send(this);

    public virtual void SendCS_KICKVOTESTART_REQ(long lTargetID) =>
        new CS_KICKVOTESTART_REQ { lTargetID = lTargetID }.Send(this);

    public virtual void SendCS_KICKVOTE_REQ(bool bAgree) => new CS_KICKVOTE_REQ { bAgree = bAgree }.Send(this);

    public virtual void SendCS_TERRITORYEND_REQ(long lDefender) =>
        new CS_TERRITORYEND_REQ { lDefender = lDefender }.Send(this);

    public virtual void SendCS_WHISPER_REQ(long lTarget, string strText) =>
        new CS_WHISPER_REQ { lTarget = lTarget, strText = strText }.Send(this);

    public virtual void SendCS_WHISPERDEL_REQ(long lTarget) => new CS_WHISPERDEL_REQ { lTarget = lTarget }.Send(this);

    public virtual void SendCS_GUILDBATTLEINFO_REQ() => new CS_GUILDBATTLEINFO_REQ().Send(this);

    public virtual void SendCS_MONITEMDROP_REQ(int iSpawnID, List<long> lstUserID) =>
        new CS_MONITEMDROP_REQ { iSpawnID = iSpawnID, lstUserID = lstUserID }.Send(this);

    /// <summary>Reports the result of a plunder, with the points of the player and their guild.</summary>
    public virtual void SendCS_PLUNDERPOINT_REQ(
        long lAccountNo,
        int iPoint,
        int iPlunderPoint,
        int iGuildNo,
        int iBattlePoint,
        bool bWin,
        int iDefGuildNo
    ) =>
        new CS_PLUNDERPOINT_REQ
        {
            lAccountNo = lAccountNo,
            iGuildNo = iGuildNo,
            iPoint = iPoint,
            iPlunderPoint = iPlunderPoint,
            iBattlePoint = iBattlePoint,
            iDefGuildNo = iDefGuildNo,
            btWin = bWin ? (byte)1 : (byte)0,
        }.Send(this);

    public virtual void SendCS_GUILDMEMBERCON_REQ(int[] vGuildNUMBERs) =>
        new CS_GUILDMEMBERCON_REQ { iGuild = [.. vGuildNUMBERs] }.Send(this);

    public virtual void SendCS_FRIEND_REQ(KQ_FriendItemEventAction eEventType, long lTarget) =>
        new CS_FRIEND_REQ { btType = (byte)eEventType, lTargetID = lTarget }.Send(this);

    public virtual void SendCS_CONQUESTPLAYER_REQ(int iMapID) =>
        new CS_CONQUESTPLAYER_REQ { iMapID = iMapID }.Send(this);

    public virtual void SendCS_CONQUESTREWARD_REQ(KQ_StageType eType) =>
        new CS_CONQUESTREWARD_REQ { btStageType = (byte)eType }.Send(this);

    public virtual void SendCS_TAKEITEM_REQ(KQ_StageType eType, bool bOdin) =>
        new CS_TAKEITEM_REQ { bOdin = bOdin, btStageType = (byte)eType }.Send(this);

    /// <summary>Tells the room the hero's class, experience and rating, which other players see.</summary>
    public virtual void SendCS_CHARINFO_REQ()
    {
        if (Account.GetCharacterDB() is not { a_vClassData: { } vClass, a_vAverageRating: { } vRating } vCharacter)
            return;

        new CS_CHARINFO_REQ
        {
            btClass = (byte)vClass.a_iID,
            lExp = vCharacter.a_lEXP,
            iBattleLevel = vRating.a_iRatingCodeAndLevel,
            btMercenaryType = (byte)KQ_ResMGR.a_inst.a_eMercenaryType,
            iGameDB = GameDB,
        }.Send(this);
    }

    public virtual void SendCS_MERCENARY_REQ(KQ_MercenaryType eType) =>
        new CS_MERCENARY_REQ { btType = (byte)eType }.Send(this);

    public virtual void SendCS_INVITELIST_REQ(KQ_MercenaryType eType) =>
        new CS_INVITELIST_REQ { btType = (byte)eType }.Send(this);

    public virtual void SendCS_FRIENDINVITE_REQ(long lTargetID) =>
        new CS_FRIENDINVITE_REQ
        {
            lTargetID = lTargetID,
            nGroupID = a_iGroupID,
            nMapID = KQ_ResMGR.a_inst.a_iCurrentStageID,
        }.Send(this);

    public virtual void SendCS_MELEEBETTING_REQ() => new CS_MELEEBETTING_REQ { iGameDB = GameDB }.Send(this);
}
