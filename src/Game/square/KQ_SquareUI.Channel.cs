namespace Orvane.Game;

// Shows the player to the others in their channel of the town, and updates what is on the name plates of others.
public partial class KQ_SquareUI
{
    protected bool m_bLobbyStarted;

    /// <summary>True after the player has entered a channel of the town.</summary>
    public bool a_bLobbyfirstStarted => m_bLobbyStarted;

    /// <summary>
    /// Runs when a session has logged in. The chats have sessions too, but only the one of the game room concerns the
    /// town.
    /// </summary>
    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (!base.OnSessionLogin(vSession))
            return false;

        if (vSession.a_eType == GROUP_TYPE.GAME_ROOM)
            OnEnteredChannel(vSession);

        return true;
    }

    /// <summary>
    /// Shows the player to everybody in their new channel of the town, and goes on with open invitations.
    /// </summary>
    private void OnEnteredChannel(KQ_Session vSession)
    {
        a_vTopMenu.OrNull()?.ResetChannelID(vSession);
        m_bLobbyStarted = true;
        OnStartGame();
        SendCC_ENTER(EveryoneInRoom);
        vSession.SendCS_CHARINFO_REQ(); // Sends the hero's class, experience and rating.

        // An invitation that was accepted just before the connection was lost gets no answer. Show the next one.
        ShowNextInviteMessage();

        // Finds out whether the game will ask this player for a review.
        KQ_FeedbackMGR.a_inst.CheckAlreadyClearUser();
    }

    public override void RegCHAR(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill)
    {
        base.RegCHAR(vChar, lHostID, bMercenarySkill);

        // In the town, there is no health bar below the name, so the name can be closer to the head.
        vChar.OrNull()?.a_vDynamicGaugeCtrl.OrNull()?.a_fDockingPos = -0.1f;
    }

    /// <summary>
    /// Handles messages of other players that only the town knows. The base class handles all others.
    /// </summary>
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

    /// <summary>Shows the new guild of another player above their character.</summary>
    public virtual void OnCC_GUILD_LEAGUE(CC_GUILD_LEAGUE vMSG)
    {
        if (OtherPlayer(vMSG.m_lUnitID).OrNull() is not { } vChar)
            return;

        vChar.m_strGuildName = vMSG.m_strGuildName;
        vChar.m_iGuildSymbolID = vMSG.m_iGuildSymbolID;
        var vNamePlate = vChar.a_vDynamicGaugeCtrl.OrNull();
        vNamePlate?.ResetGuildInfo(
            vMSG.m_strGuildName,
            vMSG.m_iGuildSymbolID,
            (KQ_GuildLeague)vMSG.m_iGuildLeague,
            isShown: true
        );
    }

    /// <summary>Tells other players about the player's guild.</summary>
    /// <param name="lTargetID">The player who gets the message. 0 for everybody in the channel.</param>
    public virtual void SendCC_GUILD_LEAGUE(long lTargetID)
    {
        if (!a_bUseNET || !m_vMainChar.Exists() || Account.a_vGuild is not { } vGuild)
            return;

        var vSession = CheckSession(GROUP_TYPE.GAME_ROOM);
        vSession?.SendCS_BROADCASTING(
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

    /// <summary>Shows the new title of another player above their character.</summary>
    public virtual void OnCC_MERCENARY_TITLE(CC_MERCENARY_TITLE vMSG) =>
        OtherPlayer(vMSG.m_lUnitID).OrNull()?.a_vDynamicGaugeCtrl.OrNull()?.ResetMercenaryTitle(vMSG.m_strTitleKEY);

    /// <summary>Tells everybody in the channel about the player's new title.</summary>
    public virtual void SendCC_MERCENARY_TITLE(string strTitleKEY)
    {
        if (!m_vMainChar.Exists())
            return;

        var vMSG = new CC_MERCENARY_TITLE { m_lUnitID = m_vMainChar.a_lUnitID, m_strTitleKEY = strTitleKEY };
        CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_BROADCASTING(EveryoneInRoom, vMSG);
    }

    /// <summary>Finds the character of another player. Returns null for the player's own.</summary>
    private KQ_CharacterCtrl? OtherPlayer(long lUnitID) =>
        lUnitID == m_vMainChar.OrNull()?.a_lUnitID ? null : FindCHAR(lUnitID);

    /// <summary>Resets where the player was going, because the move has failed and they stay in the town.</summary>
    public void StayInChannel()
    {
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_ResMGR.a_inst.a_lMercenaryHost = 0;
        KQ_ResMGR.a_inst.a_vNetworkCtrl.StayInTown();
    }
}
