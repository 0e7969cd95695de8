namespace Orvane.Game;

// The bot that the room server requests from a client if a free fight has too few players.
public partial class KQ_UIBaseMMO
{
    /// <summary>
    /// Announces this client's bot to the room. A new bot is a copy of the player's hero. It is created on all clients,
    /// including this one, when they receive this message.
    /// </summary>
    /// <param name="lTargetID">A player who has just entered, or <see cref="EveryoneInRoom"/>.</param>
    public virtual void BotSendCC_ENTER(long lTargetID)
    {
        var vRoom = CheckSession(GROUP_TYPE.GAME_ROOM);
        if (Mode is not FreeFightMode || !m_vMainChar.Exists() || vRoom == null)
            return;

        var vBot = GetBotChar(iIndex: 0).OrNull();
        vRoom.SendCS_BROADCASTING(lTargetID, CreateBotRecord(vBot, m_vMainChar));

        // Also send the place to which automatic play returns. A new bot has none yet, so it gets the hero's.
        vRoom.SendCS_BROADCASTING(lTargetID, (vBot ?? m_vMainChar).GetCC_FIXLOCATION());
    }

    /// <summary>Describes this client's bot to the other clients.</summary>
    /// <param name="vBot">The bot, or null if it has not been created yet.</param>
    private CC_ENTER CreateBotRecord(KQ_CharacterCtrl? vBot, KQ_CharacterCtrl vHero)
    {
        var vRecord = vBot == null ? CreateNewBotRecord(vHero) : CreateEnterRecord(vBot);
        vRecord.m_lUnitID = m_lFreeFightBotID;
        vRecord.m_btTEAM = m_btFreeFightBotTeam;
        vRecord.m_iGuildSymbolID = KQ_GuildListBase.NoSymbol;
        vRecord.m_strNickName = Localization.Format("text_key_tutorial_character_bot", vHero.m_strNickName);
        vRecord.m_bAuto = true;
        vRecord.m_bBot = true;
        return vRecord;
    }

    /// <summary>Describes a copy of the hero, but without what the hero has done in this fight.</summary>
    private CC_ENTER CreateNewBotRecord(KQ_CharacterCtrl vHero)
    {
        var vRecord = CreateEnterRecord(vHero);
        vRecord.m_vTRIGGERs = [];
        vRecord.m_vACTIONs = [];
        vRecord.m_vDATA = CreateBotState(vHero);
        vRecord.m_iKillCount = 0;
        vRecord.m_iDeathCount = 0;
        vRecord.m_lDamage = 0;
        return vRecord;
    }

    /// <summary>Takes control of this client's bot when it has been created.</summary>
    internal void AdoptBot(KQ_CharacterCtrl vBot)
    {
        var vCurrentBot = GetBotChar(iIndex: 0).OrNull();
        bool bIsSecondBot = vCurrentBot != null && vCurrentBot.m_lUnitID != vBot.m_lUnitID;
        if (bIsSecondBot)
            return;

        // After a lost connection, the same bot is created again. It then replaces its old unit here.
        m_vCharacterBOTs = [vBot];
        vBot.m_fMeleeBotRange = FindBotPlace(vBot.m_btTEAM)?.a_fRange ?? 0;
        var vRecord = vBot.a_vCharacterDB;
        if (vRecord != null)
        {
            vRecord.a_bUseAutoAncientSKILL = true;
            vRecord.a_eAutoType = KQ_AutoPlayType.use_active;

            // As for players, the ancient skill begins with a cooldown.
            vRecord.GetSKILL(KQ_SkillSLOT.ancient_Active)?.AncinetFirstReuseTime();
        }
    }

    /// <summary>Returns the place that the stage has for the bot of a team, or null.</summary>
    protected KQ_StageBotData? FindBotPlace(byte btTeam) =>
        AsStage.OrNull()?.a_vStageDB?.a_vStageData?.a_vStageBotData?.ElementAtOrDefault(btTeam);

    /// <summary>Returns the state of a new copy of the hero: full health, at the place of the bot's team.</summary>
    private CC_UNIT_DATA CreateBotState(KQ_CharacterCtrl vHero)
    {
        var vState = new CC_UNIT_DATA
        {
            m_lHostID = Account.a_lSerialNO,
            m_lEXP = vHero.a_lEXP,
            m_iHP = vHero.a_iMaxHP,
            // The next skill has its normal strength.
            m_fOverforceRate = 1,
        };
        var vPlace = FindBotPlace(m_btFreeFightBotTeam);
        if (vPlace != null)
        {
            vState.m_fPosX = vPlace.a_vPosition.X;
            vState.m_fPosY = vPlace.a_vPosition.Y;
            vState.m_fPosZ = vPlace.a_vPosition.Z;
            vState.m_fRotX = vPlace.a_vRotation.X;
            vState.m_fRotY = vPlace.a_vRotation.Y;
            vState.m_fRotZ = vPlace.a_vRotation.Z;
        }

        return vState;
    }
}
