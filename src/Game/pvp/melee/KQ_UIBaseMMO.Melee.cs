namespace Orvane.Game;

// Messages that the clients in a melee or free fight send each other.
public partial class KQ_UIBaseMMO
{
    /// <summary>Maximum length of a rating that another client sends as text.</summary>
    private const int MaxRatingLength = 64;

    protected KQ_MeleePlayerListCtrl? MeleeList => AsStage.OrNull()?.a_vGamePanel.OrNull()?.a_vMeleePlayerListCtrl;

    /// <summary>
    /// Sends the points of all players whom this client controls to a new player. Only does something in a free fight.
    /// </summary>
    public virtual void SendCC_FREE_FIGHT_DATA(long lTargetID) { }

    /// <summary>Sends the points and the killing streak of a player in a free fight.</summary>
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

    /// <summary>Tells other clients whether this player fights or watches.</summary>
    /// <param name="bRemove">Whether the player has stopped fighting, so that the hero has to be removed.</param>
    /// <param name="lTargetID">Unit id of the receiver, or 0 for everybody in the room, who then reply.</param>
    public void SendCC_MELEE_WATCH(bool bRemove, long lTargetID)
    {
        if (!m_vMainChar.Exists())
            return;

        var vRecord = CreateRoleRecord(m_vMainChar);
        vRecord.m_bRemove = bRemove;
        vRecord.m_bReply = !bRemove && lTargetID <= 0;
        CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_BROADCASTING(lTargetID, vRecord);
    }

    /// <summary>Lists another player who fights or watches in the melee, and answers them.</summary>
    public virtual void OnCC_MELEE_WATCH(CC_MELEE_WATCH vMSG)
    {
        if (Mode is not MeleeMode || !m_vMainChar.Exists() || vMSG.m_lUnitID == m_vMainChar.m_lUnitID)
            return;

        var eRole = (KQ_MeleeBattleType)vMSG.m_btMeleeBattleType;
        if (eRole is not (KQ_MeleeBattleType.Battle or KQ_MeleeBattleType.Watch))
            return;

        // Another client has written the rating, so it may be a text of any length.
        string strRating = vMSG.m_strBattlelevel;
        vMSG.m_strBattlelevel = strRating[..Math.Min(strRating.Length, MaxRatingLength)];
        MeleeList.OrNull()?.SetPlayerData(vMSG);

        // A player who stops fighting stays in the list to watch, but their hero disappears.
        bool bHasStoppedFighting = vMSG.m_bRemove;
        if (bHasStoppedFighting)
            RemoveCHAR(vMSG.m_lUnitID, bEnableUI: false);
        else
            AnswerIntroduction(vMSG);
    }

    /// <summary>
    /// Tells the other player about this one, and announces newcomers in the chat. A player who fights always answers
    /// with the hero. One who watches answers with the name, and only to newcomers: otherwise, two players who watch
    /// would answer each other without end.
    /// </summary>
    private void AnswerIntroduction(CC_MELEE_WATCH vMSG)
    {
        // Players who have just come ask for a reply, because they don't know yet who is here.
        bool bHasJustCome = vMSG.m_bReply;
        bool bIsFighting = m_vMainChar!.m_eMeleeBattleType == KQ_MeleeBattleType.Battle;
        if (bIsFighting)
            SendCC_ENTER(vMSG.m_lUnitID);
        else if (bHasJustCome)
            SendCC_MELEE_WATCH(bRemove: false, vMSG.m_lUnitID);

        if (bHasJustCome)
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeEnter, vMSG.m_strName);
    }

    /// <summary>Challenges a player in the melee.</summary>
    public virtual void SendCC_MELEE_BATTLE_REQUEST(long lTargetID)
    {
        var vChar = m_vMainChar.OrNull();
        if (vChar == null)
            return;

        CheckSession(GROUP_TYPE.GAME_ROOM)
            ?.SendCS_BROADCASTING(
                lTargetID,
                new CC_MELEE_BATTLE_REQUEST { m_lUnitID = vChar.m_lUnitID, m_strName = vChar.m_strNickName }
            );
    }

    /// <summary>Tells a player whether their challenge is accepted.</summary>
    public virtual void SendCC_MELEE_BATTLE_REQUEST_REPLY(long lTargetID, bool bBattle)
    {
        var vChar = m_vMainChar.OrNull();
        if (vChar == null)
            return;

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

    /// <summary>Returns a message that says whether a player fights or watches, with class and rating.</summary>
    private static CC_MELEE_WATCH CreateRoleRecord(KQ_CharacterCtrl vChar) =>
        new()
        {
            m_lUnitID = vChar.m_lUnitID,
            m_btMeleeBattleType = (byte)vChar.m_eMeleeBattleType,
            m_strName = vChar.m_strNickName,
            m_btClass = (byte)(vChar.a_vCharacterDB?.a_vClassData?.a_iID - 1 ?? 0),
            m_strBattlelevel = FormatRating(vChar.a_vCharacterDB?.a_vAverageRating),
        };

    /// <summary>Returns a rating as text in its colour, or an empty text without one.</summary>
    private static string FormatRating(KQ_CoreLevelData? vRating)
    {
        if (vRating == null)
            return "";

        return Localization.Format(
            "text_key_format_rating_level_incolor",
            KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRating.a_iRatingCode),
            Localization.Get(vRating.a_strRatingKEY ?? ""),
            vRating.a_iRatingLevel
        );
    }

    /// <summary>Lists a player whose hero has entered the melee to fight.</summary>
    internal void EnterMelee(KQ_CharacterCtrl vChar)
    {
        vChar.m_eMeleeBattleType = KQ_MeleeBattleType.Battle;
        MeleeList.OrNull()?.SetPlayerData(CreateRoleRecord(vChar));
    }
}
