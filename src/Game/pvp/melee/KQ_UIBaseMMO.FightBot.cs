namespace Orvane.Game;

// The bot that a free fight without enough players gives to one of its clients.
public partial class KQ_UIBaseMMO
{
    /// <summary>It starts as a copy of the main character, and is built when its bundle comes back.</summary>
    public virtual void BotSendCC_ENTER(long lTargetID)
    {
        if (Mode is not FreeFightMode || !m_vMainChar.Exists() || CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        var vChar = GetBotChar(0).OrNull() ?? m_vMainChar;
        var vMSG = CreateEnterRecord(vChar);
        if (vChar == m_vMainChar)
        {
            (vMSG.m_vTRIGGERs, vMSG.m_vACTIONs, vMSG.m_vDATA) = ([], [], FreshBotState(m_vMainChar));
            (vMSG.m_iKillCount, vMSG.m_iDeathCount, vMSG.m_lDamage) = (0, 0, 0);
        }

        (vMSG.m_lUnitID, vMSG.m_btTEAM, vMSG.m_iGuildSymbolID) = (m_lFreeFightBotID, m_btFreeFightBotTeam, -1);
        vMSG.m_strNickName = Localization.Format("text_key_tutorial_character_bot", m_vMainChar.m_strNickName);
        vMSG.m_bAuto = vMSG.m_bBot = true;
        vRoom.SendCS_BROADCASTING(lTargetID, vMSG);
        vRoom.SendCS_BROADCASTING(lTargetID, vChar.GetCC_FIXLOCATION());
    }

    internal void AdoptBot(KQ_CharacterCtrl vBot)
    {
        // A bot that introduces itself again is rebuilt here too, and the new unit must take the old one's place.
        if (GetBotChar(0).OrNull() is { } vHeld && vHeld.m_lUnitID != vBot.m_lUnitID)
            return;

        m_vCharacterBOTs = [vBot];
        vBot.m_fMeleeBotRange = BotRowOf(vBot.m_btTEAM)?.a_fRange ?? 0;
        if (vBot.a_vCharacterDB is { } vDB)
        {
            (vDB.a_bUseAutoAncientSKILL, vDB.a_eAutoType) = (true, KQ_AutoPlayType.use_active);
            vDB.GetSKILL(KQ_SkillSLOT.ancient_Active)?.AncinetFirstReuseTime();
        }
    }

    private KQ_StageBotData? BotRowOf(byte btTeam) =>
        AsStage.OrNull()?.a_vStageDB?.a_vStageData?.a_vStageBotData?.ElementAtOrDefault(btTeam);

    private CC_UNIT_DATA FreshBotState(KQ_CharacterCtrl vModel)
    {
        var vDATA = new CC_UNIT_DATA
        {
            m_lHostID = Account.a_lSerialNO,
            m_lEXP = vModel.a_lEXP,
            m_iHP = vModel.a_iMaxHP,
            m_fOverforceRate = 1,
        };
        if (BotRowOf(m_btFreeFightBotTeam) is { } vRow)
        {
            (vDATA.m_fPosX, vDATA.m_fPosY, vDATA.m_fPosZ) = (
                vRow.a_vPosition.X,
                vRow.a_vPosition.Y,
                vRow.a_vPosition.Z
            );
            (vDATA.m_fRotX, vDATA.m_fRotY, vDATA.m_fRotZ) = (
                vRow.a_vRotation.X,
                vRow.a_vRotation.Y,
                vRow.a_vRotation.Z
            );
        }

        return vDATA;
    }
}
