namespace Orvane.Game;

// Decisions of the room: every change of a unit's health, the bosses that the room calls, and the drops of these
// bosses.
public partial class KQ_PlayUI
{
    /// <summary>
    /// Called when the room confirms a hit, a potion, a revival or a new level of any unit. The effect takes place
    /// here, on all clients.
    /// </summary>
    public override void OnCS_DEFEND_ACK(KQ_Session vSession, CS_DEFEND_ACK vRecord)
    {
        var vTarget = FindUNIT<KQ_UnitBase>((KQ_UnitType)vRecord.m_btTargetTYPE, vRecord.m_lTargetID).OrNull();
        if (vTarget == null || StageRow is not { } vRow)
            return;

        // The potions are used up, even if a hit has killed the hero before this confirmation.
        if (vRecord.m_btAction == KQ_DefendAction.Potion && vTarget == m_vMainChar)
            a_vGamePanel.OrNull()?.UsingPotionResponse();

        switch (vRecord.m_btAction)
        {
            case KQ_DefendAction.LevelUp:
                // For this action, the fields of a hit contain experience.
                vTarget.DoLevelUp(lExp: vRecord.m_lAttackHost, lAddExp: vRecord.m_iDamage);
                UpdatePlayerListEntry(vTarget);
                break;
            case KQ_DefendAction.Revival:
                if (vTarget.IsDie())
                    ReviveAfterAnswer(vRecord, vTarget);
                break;
            default:
                if (!vTarget.IsDie())
                    ChangeHealth(vRecord, vTarget, vRow);
                break;
        }
    }

    /// <summary>Applies what the room has confirmed about the health of a living unit.</summary>
    private void ChangeHealth(CS_DEFEND_ACK vRecord, KQ_UnitBase vTarget, KQ_StageData vRow)
    {
        var isHero = vRecord.m_btTargetTYPE == (byte)KQ_UnitType.Char;
        switch (vRecord.m_btAction)
        {
            case KQ_DefendAction.SetHP when isHero:
                vTarget.SetHP(Math.Min(HealthIn(vRecord), vTarget.a_iMaxHP));
                break;
            case KQ_DefendAction.SetHP:
                // Players earn something for damage to monsters, also if this client has missed the hits.
                CatchUpWithMissedHits(vRecord, vTarget);
                break;
            case KQ_DefendAction.Potion:
                vTarget.UsePotion(HealthIn(vRecord));
                break;
            default:
                ApplyHit(vRecord, vTarget, vRow);
                break;
        }
    }

    /// <summary>
    /// Health in a message that reports no hit: the new health of the target, or what a potion restores. The field for
    /// the damage contains it.
    /// </summary>
    private static int HealthIn(CS_DEFEND_ACK vRecord) => vRecord.m_iDamage;

    /// <summary>Revives a unit whose revival the room has confirmed.</summary>
    private void ReviveAfterAnswer(CS_DEFEND_ACK vRecord, KQ_UnitBase vTarget)
    {
        var iRevivalCount = unchecked((int)vRecord.m_lAttackHost);
        vTarget.Revival(iRevivalCount, vCharCtrl: null);
        vTarget.EnableImmotal();
        CloseRevivalUI((KQ_UnitType)vRecord.m_btTargetTYPE, vRecord.m_lTargetID);
    }

    /// <summary>Called when the room wants the monsters of a group to appear.</summary>
    public override void OnCS_MONSPAWN_ACK(CS_MONSPAWN_ACK vRecord)
    {
        foreach (var vSpawn in PickSpawns(vRecord.iSpawnID))
            SpawnUnit(vSpawn, Vector3.Zero);
    }

    /// <summary>
    /// Called when a boss has appeared or its time is up, on any map. If its time is up in this room, the boss dies.
    /// </summary>
    public override void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord)
    {
        base.OnCS_BOSSSPAWN_ACK(vRecord);
        var isTimeUp = vRecord.btAction == KQ_SubjugateBossAppear.Removed;

        // Without a connection, this client learns of the death when it is back in the room.
        if (!isTimeUp || !IsInRoom)
            return;

        var iChannel = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)?.a_iGroupID;
        var isThisRoom = vRecord.iMapID == KQ_ResMGR.a_inst.a_iCurrentStageID && vRecord.iChannel == iChannel;
        if (!isThisRoom)
            return;

        // The record contains the spawn group of the boss.
        var iSpawnGroup = vRecord.nSpawnID;
        var vBosses = a_dicUNIT.Values.Where(vUnit => vUnit.OrNull()?.a_vSpawnData?.a_iGroupID == iSpawnGroup);
        foreach (var vBoss in vBosses.ToList())
        {
            if (!vBoss.IsDead())
                vBoss.Start(vBoss.OnDIE());
        }
    }

    /// <summary>
    /// Called when the room has paid the drops of a boss. The message lists all drops since the player entered the
    /// room, so this reads only the new ones.
    /// </summary>
    public override void OnCS_MONITEMDROP_ACK(CS_MONITEMDROP_ACK vRecord)
    {
        if (a_vReinforceMaterialData is not { } vDropLog || Mode is not FieldMode vField)
            return;

        var vDrops = vRecord.lstType.Zip(vRecord.lstGain, vRecord.lstUIType).ToList();
        var iKnownDrops = vDropLog.a_iReceiveIndex;
        var hasNotableDrop = false;
        foreach (var (iType, iGain, btUIType) in vDrops.Skip(iKnownDrops))
        {
            // Nothing is gained if the account already has as many of this material as it can hold.
            if (iGain < 1)
            {
                WarnOfFullStock((KQ_ResourceType)iType);
                continue;
            }

            // Adds the drop to the log.
            vDropLog.ResetData(iType, iGain, btUIType);
            hasNotableDrop |= btUIType != 0;
        }

        vDropLog.a_iReceiveIndex = vDrops.Count;

        // The request need not be repeated any more, and the boss counts for the missions.
        vField.OnDropRequestAnswered();
        vField.OnDrops();
        KQ_MissionMGR.a_inst.ProgressMission();
        if (hasNotableDrop)
            ShowNewMaterials();
    }

    /// <summary>
    /// Shows the button that opens the list of materials, with its "new" badge, and updates an open list.
    /// </summary>
    private void ShowNewMaterials()
    {
        const int Button = 0;
        const int NewBadge = 1;

        a_vGamePanel.OrNull()?.ResetReinforceChest(Button, bShow: true);
        a_vGamePanel.OrNull()?.ResetReinforceChest(NewBadge, bShow: true);
        m_vReinforceGainListCtrl.OrNull()?.ResetDATA();
    }

    private static void WarnOfFullStock(KQ_ResourceType eMaterial)
    {
        if (KQ_ResourceData.GetData(eMaterial) is not { } vResource)
            return;

        var strName = Localization.Get(vResource.a_strNameKey ?? "");
        KQ_ChatCtrl.SystemNotice(Localization.Format("text_key_enough_gain_caution", strName));
    }

    /// <summary>
    /// Sets a monster's health to what the room says, after this client was disconnected. All damage that the client
    /// has missed counts as one hit of the last attacker.
    /// </summary>
    private void CatchUpWithMissedHits(CS_DEFEND_ACK vRecord, KQ_UnitBase vTarget)
    {
        var iHealth = HealthIn(vRecord);
        var vAttackingHero = FindAttackingHero(vRecord);
        var iMissedDamage = vTarget.a_iHP - iHealth;
        vTarget.SetHP(Math.Min(iHealth, vTarget.a_iMaxHP));
        vTarget.TellLevelScript(KQ_TriggerType.hp);
        if (vAttackingHero.Exists())
            vTarget.RewardOnline(vAttackingHero, iMissedDamage);

        // A boss has no killer if it has died because its time was up.
        var hasKiller = vRecord.m_lAttackHost != 0;
        if (!vTarget.IsDie() || !hasKiller)
            return;

        // The mode needs to know of every kill, also if the killer was a monster or a hero who has left.
        vAttackingHero.OrNull()?.a_iMonsterKILL += 1;
        NotifyMode(vAttackingHero, vTarget, iMissedDamage, vRecord.m_btTeam);
    }

    /// <summary>Returns the hero who has done the damage, or null if it was a monster or the hero has left.</summary>
    private KQ_CharacterCtrl? FindAttackingHero(CS_DEFEND_ACK vRecord) =>
        vRecord.m_btAttackTYPE == (byte)KQ_UnitType.Char ? FindCHAR(vRecord.m_lAttackHost).OrNull() : null;

    /// <summary>
    /// Applies a confirmed hit: the target loses health (or gains it, if the damage is below 0), and damage and kills
    /// are counted for the attacker.
    /// </summary>
    private void ApplyHit(CS_DEFEND_ACK vMSG, KQ_UnitBase vTarget, KQ_StageData vRow)
    {
        var vAttacker = FindAttackingHero(vMSG);
        var vDefender = vTarget as KQ_CharacterCtrl;
        if (vAttacker.Exists())
        {
            vAttacker.a_lDAMAGE += vMSG.m_iDamage;
            UpdatePlayerListEntry(vAttacker);
        }

        if (vDefender.Exists())
            UpdatePlayerListEntry(vDefender);

        // This takes the health. The steps after it see whether the target has died.
        vTarget.OnCS_DEFEND_ACK(vMSG, vAttacker, this, vRow);

        // Hits on a boss earn points for a hired mercenary.
        if (vAttacker.Exists() && IsBoss(vTarget, vRow))
            MercenaryDamageCheck(vMSG, vAttacker);

        (Mode as FreeFightMode)?.AddPointsForHit(vMSG, vAttacker, vTarget);
        if (vTarget.IsDie() && vAttacker.Exists())
            CountKill(vAttacker, vDefender, vRow);

        NotifyMode(vAttacker, vTarget, vMSG.m_iDamage, vMSG.m_btTeam);
    }

    /// <summary>
    /// True if the unit is a boss of the stage. In a field, the room calls the bosses, so the stage's row does not list
    /// them.
    /// </summary>
    private bool IsBoss(KQ_UnitBase vUnit, KQ_StageData vRow)
    {
        if (vUnit.a_vSpawnData is not { } vSpawn)
            return false;

        return a_bIsField ? vSpawn.a_eSquad == KQ_Squad.Boss : vRow.a_vBossID.Contains(vSpawn.a_iID);
    }

    /// <summary>
    /// Tells the mode about a hit, and about a kill if the target has died of it. Call it after the target has lost its
    /// health. In a room, only confirmed hits count.
    /// </summary>
    /// <param name="btTeam">Team of the attacker.</param>
    internal void NotifyMode(KQ_CharacterCtrl? vAttacker, KQ_UnitBase vTarget, int iDamage, byte btTeam)
    {
        Mode.OnHit(vAttacker, vTarget, iDamage);
        if (!vTarget.IsDie())
            return;

        if (vTarget is KQ_CharacterCtrl vDefender)
        {
            if (vAttacker.Exists())
                Mode.OnKill(vAttacker, vDefender);
        }
        else if (vTarget.a_vSpawnData is { } vSpawn)
        {
            Mode.OnMonsterKill(vTarget, vSpawn, btTeam);
        }
    }

    /// <summary>Counts a kill for the attacker, and announces it if one hero has killed another.</summary>
    /// <param name="vDefender">The dead hero, or null if the target was a monster.</param>
    private void CountKill(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl? vDefender, KQ_StageData vRow)
    {
        if (!vDefender.Exists())
        {
            vAttacker.a_iMonsterKILL++;
            return;
        }

        vAttacker.a_iKILL++;
        UpdatePlayerListEntry(vAttacker);
        if (vAttacker == m_vMainChar)
        {
            AnnounceKillCount(vAttacker.a_iKILL, vRow);
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeKill, vDefender.m_strNickName);
        }
        else if (vDefender == m_vMainChar)
        {
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeDeath, vAttacker.m_strNickName);
        }

        vDefender.a_iDEATH++;
        UpdatePlayerListEntry(vDefender);
    }

    /// <summary>
    /// Tells the other players in the chat how many heroes the player has killed, if the table announces this number.
    /// </summary>
    private static void AnnounceKillCount(int iKills, KQ_StageData vRow) =>
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Char,
            SHOW_KIND.MMO,
            SHOW_ACTION_TYPE.None,
            iValue: iKills,
            vTarget: vRow.a_strNameKey
        );
}
