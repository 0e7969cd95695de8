namespace Orvane.Game;

// What the players of a melee field and of a free fight tell each other.
public partial class KQ_UIBaseMMO
{
    private const int LongestRating = 64;

    protected KQ_MeleePlayerListCtrl? MeleeList => AsStage.OrNull()?.a_vGamePanel.OrNull()?.a_vMeleePlayerListCtrl;

    /// <summary>Tells a newcomer the standing of all whom this client plays in a free fight.</summary>
    public virtual void SendCC_FREE_FIGHT_DATA(long lTargetID) { }

    public virtual void SendCC_FREE_FIGHT_DATA(KQ_Session? vSession, KQ_CharacterCtrl? vChar, long lTargetID)
    {
        if (!vChar.Exists())
            return;

        vSession?.SendCS_BROADCASTING(
            lTargetID,
            new CC_FREE_FIGHT_DATA
            {
                m_lUnitID = vChar.m_lUnitID,
                m_fFreeFightPoint = vChar.m_fFreeFightPoint,
                m_iContinuityKILL = vChar.a_iContinuityKILL,
                m_iBestContinuityKILL = vChar.a_iBestContinuityKILL,
                m_iAttackCount = vChar.m_iFreeFightAttackCount,
            }
        );
    }

    public void SendCC_MELEE_WATCH(bool bRemove, long lTargetID)
    {
        if (!m_vMainChar.Exists())
            return;

        var vMSG = RoleOf(m_vMainChar);
        (vMSG.m_bRemove, vMSG.m_bReply) = (bRemove, !bRemove && lTargetID <= 0);
        CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_BROADCASTING(lTargetID, vMSG);
    }

    public virtual void OnCC_MELEE_WATCH(CC_MELEE_WATCH vMSG)
    {
        if (
            Mode is not MeleeMode
            || !m_vMainChar.Exists()
            || vMSG.m_lUnitID == m_vMainChar.m_lUnitID
            || (KQ_MeleeBattleType)vMSG.m_btMeleeBattleType
                is not (KQ_MeleeBattleType.Battle or KQ_MeleeBattleType.Watch)
        )
        {
            return;
        }

        vMSG.m_strBattlelevel = vMSG.m_strBattlelevel[..Math.Min(vMSG.m_strBattlelevel.Length, LongestRating)];
        MeleeList.OrNull()?.SetPlayerData(vMSG);
        if (vMSG.m_bRemove)
        {
            RemoveCHAR(vMSG.m_lUnitID, false);
            return;
        }

        if (m_vMainChar.m_eMeleeBattleType == KQ_MeleeBattleType.Battle)
            SendCC_ENTER(vMSG.m_lUnitID);
        else if (vMSG.m_bReply)
            SendCC_MELEE_WATCH(false, vMSG.m_lUnitID);

        if (vMSG.m_bReply)
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeEnter, vMSG.m_strName);
    }

    public virtual void SendCC_MELEE_BATTLE_REQUEST(long lTargetID)
    {
        if (m_vMainChar.OrNull() is { } vChar)
        {
            CheckSession(GROUP_TYPE.GAME_ROOM)
                ?.SendCS_BROADCASTING(
                    lTargetID,
                    new CC_MELEE_BATTLE_REQUEST { m_lUnitID = vChar.m_lUnitID, m_strName = vChar.m_strNickName }
                );
        }
    }

    public virtual void SendCC_MELEE_BATTLE_REQUEST_REPLY(long lTargetID, bool bBattle)
    {
        if (m_vMainChar.OrNull() is { } vChar)
        {
            CheckSession(GROUP_TYPE.GAME_ROOM)
                ?.SendCS_BROADCASTING(
                    lTargetID,
                    new CC_MELEE_BATTLE_REQUEST_REPLY
                    {
                        m_lUnitID = vChar.m_lUnitID,
                        m_strName = vChar.m_strNickName,
                        m_bBattle = bBattle,
                    }
                );
        }
    }

    private static CC_MELEE_WATCH RoleOf(KQ_CharacterCtrl vChar) =>
        new()
        {
            m_lUnitID = vChar.m_lUnitID,
            m_btMeleeBattleType = (byte)vChar.m_eMeleeBattleType,
            m_strName = vChar.m_strNickName,
            m_btClass = (byte)(vChar.a_vCharacterDB?.a_vClassData?.a_iID - 1 ?? 0),
            m_strBattlelevel = vChar.a_vCharacterDB?.a_vAverageRating is not { } vRating
                ? ""
                : Localization.Format(
                    "text_key_format_rating_level_incolor",
                    KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRating.a_iRatingCode),
                    Localization.Get(vRating.a_strRatingKEY ?? ""),
                    vRating.a_iRatingLevel
                ),
        };

    internal void EnterMelee(KQ_CharacterCtrl vChar)
    {
        vChar.m_eMeleeBattleType = KQ_MeleeBattleType.Battle;
        MeleeList.OrNull()?.SetPlayerData(RoleOf(vChar));
    }
}
