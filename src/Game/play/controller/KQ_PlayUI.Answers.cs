namespace Orvane.Game;

// What the room decides: every change of life, the bosses that it calls, and what they drop.
public partial class KQ_PlayUI
{
    public override void OnCS_DEFEND_ACK(KQ_Session vSession, CS_DEFEND_ACK vRecord)
    {
        var eTargetType = (KQ_UnitType)vRecord.m_btTargetTYPE;
        if (Row is not { } vRow || FindUNIT<KQ_UnitBase>(eTargetType, vRecord.m_lTargetID).OrNull() is not { } vTarget)
            return;

        // They are drunk, even if a blow was faster.
        if (vRecord.m_btAction == KQ_DefendAction.Potion && vTarget == m_vMainChar)
            a_vGamePanel.OrNull()?.UsingPotionResponse();

        if (vTarget.IsDie() && vRecord.m_btAction != KQ_DefendAction.LevelUp)
        {
            if (vRecord.m_btAction == KQ_DefendAction.Revival)
            {
                vTarget.Revival(unchecked((int)vRecord.m_lAttackHost), null);
                vTarget.EnableImmotal();
                CloseRevivalUI(eTargetType, vRecord.m_lTargetID);
            }

            return;
        }

        switch (vRecord.m_btAction)
        {
            case KQ_DefendAction.SetHP when eTargetType != KQ_UnitType.Char:
                CatchUp(vRecord, vTarget);
                break;
            case KQ_DefendAction.SetHP:
                vTarget.SetHP(Math.Min(vRecord.m_iDamage, vTarget.a_iMaxHP));
                break;
            case KQ_DefendAction.Revival:
                break;
            case KQ_DefendAction.Potion:
                vTarget.UsePotion(vRecord.m_iDamage);
                break;
            case KQ_DefendAction.LevelUp:
                vTarget.DoLevelUp(vRecord.m_lAttackHost, vRecord.m_iDamage);
                NotifyUpdate(vTarget);
                break;
            default:
                ApplyHit(vRecord, vTarget, vRow);
                break;
        }
    }

    public override void OnCS_MONSPAWN_ACK(CS_MONSPAWN_ACK vRecord) =>
        Array.ForEach(Pick(vRecord.iSpawnID), vSpawn => SpawnUnit(vSpawn, Vector3.Zero));

    /// <summary>
    /// A boss whose time is up dies where it stands. Who comes back hears from the room itself how it has ended.
    /// </summary>
    public override void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord)
    {
        base.OnCS_BOSSSPAWN_ACK(vRecord);
        if (
            vRecord.btAction != 0
            || !IsInRoom
            || vRecord.iMapID != KQ_ResMGR.a_inst.a_iCurrentStageID
            || vRecord.iChannel != KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)?.a_iGroupID
        )
        {
            return;
        }

        foreach (
            var vUnit in a_dicUNIT
                .Values.Where(vUnit => vUnit.OrNull()?.a_vSpawnData?.a_iGroupID == vRecord.nSpawnID)
                .ToList()
        )
        {
            if (!vUnit.IsDead())
                vUnit.Start(vUnit.OnDIE());
        }
    }

    /// <summary>The lists hold all drops since the player entered; only the new ones are read.</summary>
    public override void OnCS_MONITEMDROP_ACK(CS_MONITEMDROP_ACK vRecord)
    {
        if (a_vReinforceMaterialData is not { } vLog || Mode is not FieldMode vField)
            return;

        var bNotable = false;
        var vDrops = vRecord.lstType.Zip(vRecord.lstGain, vRecord.lstUIType).Take(vRecord.lstCount.Count).ToList();
        foreach (var (iType, iGain, btUIType) in vDrops.Skip(vLog.a_iReceiveIndex))
        {
            if (iGain >= 1)
            {
                vLog.ResetData(iType, iGain, btUIType);
            }
            else if (KQ_ResourceData.GetData((KQ_ResourceType)iType) is { } vResource)
            {
                KQ_ChatCtrl.SystemNotice(
                    Localization.Format("text_key_enough_gain_caution", Localization.Get(vResource.a_strNameKey ?? ""))
                );
            }

            bNotable |= iGain >= 1 && btUIType != 0;
        }

        vLog.a_iReceiveIndex = vDrops.Count;
        vField.OnClaimAnswered();
        vField.OnDrops();
        KQ_MissionMGR.a_inst.ProgressMission();
        if (bNotable)
        {
            a_vGamePanel.OrNull()?.ResetReinforceChest(0, true);
            a_vGamePanel.OrNull()?.ResetReinforceChest(1, true);
            m_vReinforceGainListCtrl.OrNull()?.ResetDATA();
        }
    }

    /// <summary>
    /// Plays what has happened to a monster while this client was away, as one blow of whoever has struck it last.
    /// </summary>
    private void CatchUp(CS_DEFEND_ACK vRecord, KQ_UnitBase vTarget)
    {
        var vAttacker =
            vRecord.m_btAttackTYPE == (byte)KQ_UnitType.Char ? FindCHAR(vRecord.m_lAttackHost).OrNull() : null;
        var iMissed = vTarget.a_iHP - vRecord.m_iDamage;
        vTarget.SetHP(Math.Min(vRecord.m_iDamage, vTarget.a_iMaxHP));
        vTarget.DoSpawnTRAP(KQ_TriggerType.hp);
        if (vAttacker.Exists())
            vTarget.RewardOnline(vAttacker, iMissed);

        // One whose time was up has been struck down by nobody.
        if (!vTarget.IsDie() || vRecord.m_lAttackHost == 0)
            return;

        vAttacker.OrNull()?.a_iMonsterKILL += 1;
        NotifyMode(vAttacker, vTarget, iMissed, vRecord.m_btTeam);
    }

    private void ApplyHit(CS_DEFEND_ACK vMSG, KQ_UnitBase vTarget, KQ_StageData vRow)
    {
        var vAttacker = vMSG.m_btAttackTYPE == (byte)KQ_UnitType.Char ? FindCHAR(vMSG.m_lAttackHost).OrNull() : null;
        var vDefender = vTarget as KQ_CharacterCtrl;
        if (vAttacker.Exists())
        {
            vAttacker.a_lDAMAGE += vMSG.m_iDamage;
            NotifyUpdate(vAttacker);
        }

        if (vDefender.Exists())
            NotifyUpdate(vDefender);

        vTarget.OnCS_DEFEND_ACK(vMSG, vAttacker, this, vRow);

        // A field's bosses are called by the room, and only their squad tells what they are.
        if (
            vAttacker.Exists()
            && vTarget.a_vSpawnData is { } vSpawn
            && (a_bIsField ? vSpawn.a_eSquad == KQ_Squad.Boss : vRow.a_vBossID.Contains(vSpawn.a_iID))
        )
        {
            MercenaryDamageCheck(vMSG, vAttacker);
        }

        (Mode as FreeFightMode)?.CountBlow(vMSG, vAttacker, vTarget);
        if (vTarget.IsDie() && vAttacker.Exists())
            CountKill(vAttacker, vDefender, vRow);

        NotifyMode(vAttacker, vTarget, vMSG.m_iDamage, vMSG.m_btTeam);
    }

    /// <summary>A blow has taken its life, which a room has confirmed if there is one.</summary>
    /// <param name="btTeam">Whose blow it was.</param>
    internal void NotifyMode(KQ_CharacterCtrl? vAttacker, KQ_UnitBase vTarget, int iDamage, byte btTeam)
    {
        // Of the players, whom the hero fights stays in sight.
        if (vAttacker == m_vMainChar)
            KeepInView(vTarget as KQ_CharacterCtrl);
        else if (vTarget == m_vMainChar && vAttacker.Exists() && Mode.AreEnemies(vTarget, vAttacker))
            KeepInView(vAttacker);

        Mode.OnHit(vAttacker, vTarget, iDamage);
        if (!vTarget.IsDie())
            return;

        if (vTarget is not KQ_CharacterCtrl vDefender)
        {
            if (vTarget.a_vSpawnData is { } vSpawn)
                Mode.OnMonsterKill(vTarget, vSpawn, btTeam);
        }
        else if (vAttacker.Exists())
        {
            Mode.OnKill(vAttacker, vDefender);
        }
    }

    private void CountKill(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl? vDefender, KQ_StageData vRow)
    {
        if (!vDefender.Exists())
        {
            vAttacker.a_iMonsterKILL++;
            return;
        }

        vAttacker.a_iKILL++;
        NotifyUpdate(vAttacker);
        if (vAttacker == m_vMainChar)
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Char,
                SHOW_KIND.MMO,
                SHOW_ACTION_TYPE.None,
                vAttacker.a_iKILL,
                vRow.a_strNameKey
            );
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeKill, vDefender.m_strNickName);
        }
        else if (vDefender == m_vMainChar)
        {
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeDeath, vAttacker.m_strNickName);
        }

        vDefender.a_iDEATH++;
        NotifyUpdate(vDefender);
    }
}
