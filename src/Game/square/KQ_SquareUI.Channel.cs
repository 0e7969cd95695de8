namespace Orvane.Game;

// The player's presence in a channel, and what the others there tell of their name plates.
public partial class KQ_SquareUI
{
    protected bool m_bLobbyStarted;

    /// <summary>The player has arrived in a channel, so that a move to another is worth following.</summary>
    public bool a_bLobbyfirstStarted => m_bLobbyStarted;

    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (!base.OnSessionLogin(vSession))
            return false;

        // The chats log in after the game room, and come back by themselves: neither is news for the square.
        if (vSession.a_eType != GROUP_TYPE.GAME_ROOM)
            return true;

        a_vTopMenu.OrNull()?.ResetChannelID(vSession);
        m_bLobbyStarted = true;
        OnStartGame();
        SendCC_ENTER(0);
        vSession.SendCS_CHARINFO_REQ();

        // The move that was asked for before the room was lost will not be answered, and must hold back no other
        // invitation.
        ShowNextInviteMessage();
        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();
        return true;
    }

    /// <summary>Without a bar of life under it, a name can stand closer to its head.</summary>
    public override void RegCHAR(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill)
    {
        base.RegCHAR(vChar, lHostID, bMercenarySkill);
        vChar.OrNull()?.a_vDynamicGaugeCtrl.OrNull()?.a_fDockingPos = -0.1f;
    }

    public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        switch (vRecord.sub)
        {
            case CC_MERCENARY_TITLE vMSG:
                OnCC_MERCENARY_TITLE(vMSG);
                break;
            case CC_GUILD_LEAGUE vMSG:
                OnCC_GUILD_LEAGUE(vMSG);
                break;
            default:
                base.OnSESSION_MSG(vRecord, eKind);
                break;
        }
    }

    public virtual void OnCC_GUILD_LEAGUE(CC_GUILD_LEAGUE vMSG)
    {
        if (OtherPlayer(vMSG.m_lUnitID).OrNull() is not { } vChar)
            return;

        (vChar.m_strGuildName, vChar.m_iGuildSymbolID) = (vMSG.m_strGuildName, vMSG.m_iGuildSymbolID);
        vChar
            .a_vDynamicGaugeCtrl.OrNull()
            ?.ResetGuildInfo(vMSG.m_strGuildName, vMSG.m_iGuildSymbolID, (KQ_GuildLeague)vMSG.m_iGuildLeague, true);
    }

    public virtual void SendCC_GUILD_LEAGUE(long lTargetID)
    {
        if (!a_bUseNET || !m_vMainChar.Exists() || Account.a_vGuild is not { } vGuild)
            return;

        CheckSession(GROUP_TYPE.GAME_ROOM)
            ?.SendCS_BROADCASTING(
                lTargetID,
                new CC_GUILD_LEAGUE
                {
                    m_lUnitID = m_vMainChar.a_lUnitID,
                    m_iGuildLeague = (int)vGuild.a_eLeague,
                    m_iGuildSymbolID = vGuild.a_iSymbolID,
                    m_strGuildName = vGuild.a_strGuildName,
                }
            );
    }

    public virtual void OnCC_MERCENARY_TITLE(CC_MERCENARY_TITLE vMSG) =>
        OtherPlayer(vMSG.m_lUnitID).OrNull()?.a_vDynamicGaugeCtrl.OrNull()?.ResetMercenaryTitle(vMSG.m_strTitleKEY);

    public virtual void SendCC_MERCENARY_TITLE(string strTitleKEY)
    {
        if (m_vMainChar.Exists())
        {
            CheckSession(GROUP_TYPE.GAME_ROOM)
                ?.SendCS_BROADCASTING(
                    0,
                    new CC_MERCENARY_TITLE { m_lUnitID = m_vMainChar.a_lUnitID, m_strTitleKEY = strTitleKEY }
                );
        }
    }

    /// <summary>He would else go on wearing, and showing to others, what he had before.</summary>
    protected override void OnReloaded()
    {
        base.OnReloaded();
        m_vMainChar.OrNull()?.Follow(Account.GetCharacterDB());
        foreach (var lUnitID in m_dicCHARs.Keys.Where(lUnitID => lUnitID != Account.a_lSerialNO).ToList())
            SendCC_ENTER(lUnitID);

        // To the service it was a new login, which ends a mercenary's offer.
        CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_CHARINFO_REQ();
    }

    private KQ_CharacterCtrl? OtherPlayer(long lUnitID) =>
        lUnitID == m_vMainChar.OrNull()?.a_lUnitID ? null : FindCHAR(lUnitID);

    /// <summary>Where he was to go nothing has come of it.</summary>
    public void StayInChannel()
    {
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_ResMGR.a_inst.a_lMercenaryHost = 0;
        KQ_ResMGR.a_inst.a_vNetworkCtrl.StayInTown();
    }
}
