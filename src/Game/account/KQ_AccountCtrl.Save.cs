namespace Orvane.Game;

// The save chain: the whole account goes to the service between a begin and a commit, and is then loaded back.
public partial class KQ_AccountCtrl
{
    /// <summary>Saves the account. <paramref name="onFinish"/> runs however that ended.</summary>
    public virtual IEnumerator Save(Callback? onFinish)
    {
        var lNewVersion = GetServerDateNow().Ticks;
        yield return StartGated(SaveToAPI(lNewVersion), () =>
        {
            SaveToFILE(lNewVersion);
            ExecDelegate(onFinish);
        });
    }

    public virtual void SaveToLocal() => SaveToFILE(GetServerDateNow().Ticks);

    public virtual void OnAPI_BEGIN_SAVE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        switch (IsValidReply(vRESULT, bERROR) ? GetResultCode(vRESULT) : -1)
        {
            case -2:
                AskToTakeOver(STEP.API_STEAL_DEVICE_FOR_BS);
                break;
            case -1:
                RetrySAVE(ConnectError, STEP.API_BEGIN_SAVE);
                break;
            default:
                m_eSTEP = STEP.API_SAVE_ACCOUNT;
                break;
        }
    }

    public virtual void OnAPI_COMMIT_SAVE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        switch (IsValidReply(vRESULT, bERROR) ? GetResultCode(vRESULT, -2) : -2)
        {
            case -3:
                AskToTakeOver(STEP.API_STEAL_DEVICE_FOR_CS);
                break;
            case -2:
                RetrySAVE(ConnectError, STEP.API_COMMIT_SAVE);
                break;
            default:
                m_eSTEP = STEP.API_RELOAD_DATA;
                break;
        }
    }

    public virtual void OnAPI_STEAL_DEVICE_FOR_BS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE(vRESULT, bERROR, strERROR, STEP.API_STEAL_DEVICE_FOR_BS, STEP.API_SAVE_ACCOUNT);

    public virtual void OnAPI_STEAL_DEVICE_FOR_CS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE(vRESULT, bERROR, strERROR, STEP.API_STEAL_DEVICE_FOR_CS, STEP.API_COMMIT_SAVE);

    public virtual void OnAPI_SAVE_ACCOUNT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE(vRESULT, bERROR, strERROR, STEP.API_SAVE_ACCOUNT, STEP.API_SAVE_RESOURCEs);

    public virtual void OnAPI_SAVE_RESOURCEs(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE_JSON(vRESULT, bERROR, strERROR, STEP.API_SAVE_RESOURCEs, STEP.Next);

    public virtual void OnAPI_SAVE_CHARs(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE_JSON(vRESULT, bERROR, strERROR, STEP.API_SAVE_CHARs, STEP.Next);

    public virtual void OnAPI_SAVE_ITEMs(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE_JSON(vRESULT, bERROR, strERROR, STEP.API_SAVE_ITEMs, STEP.Next);

    public virtual void OnAPI_SAVE_STAGEs(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE_JSON(vRESULT, bERROR, strERROR, STEP.API_SAVE_STAGEs, STEP.Next);

    public virtual void OnAPI_SAVE_SKILLs(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE_JSON(vRESULT, bERROR, strERROR, STEP.API_SAVE_SKILLs, STEP.Next);

    /// <summary>Moves on to <paramref name="eNEXT"/>, or opens the retry box and answers true.</summary>
    public bool OnAPI_SAVE(JsonNode? vRESULT, bool bERROR, string? strERROR, STEP eRetry, STEP eNEXT)
    {
        if (!IsValidReply(vRESULT, bERROR))
        {
            ReleaseBackButton();
        }
        else if (GetResultCode(vRESULT) is not (-1 or -2))
        {
            m_eSTEP = eNEXT;
            return false;
        }

        RetrySAVE(ConnectError, eRetry);
        return true;
    }

    /// <summary>Checks the reply to a list of rows, which holds one reply a row.</summary>
    public void OnAPI_SAVE_JSON(JsonNode? vRESULT, bool bERROR, string? strERROR, STEP eRetry, STEP eNEXT)
    {
        if (!IsValidReply(vRESULT, bERROR) || vRESULT.Rows("DATA") is not { Count: > 0 } vParts)
        {
            RetrySAVE(ConnectError, eRetry);
            return;
        }

        foreach (var vPart in vParts)
        {
            if (OnAPI_SAVE(vPart, false, strERROR, eRetry, eNEXT))
                return;
        }
    }

    protected virtual IEnumerator SaveToAPI(long lNewVersion)
    {
        if (IsOffline)
            yield break;

        m_eSTEP = STEP.API_BEGIN_SAVE;
        while (m_eSTEP != STEP.Completed)
        {
            yield return m_eSTEP switch
            {
                STEP.API_SAVE_RESOURCEs => DoAPI_SAVE_RESOURCEs(),
                STEP.API_SAVE_CHARs => DoAPI_SAVE_CHARs(),
                STEP.API_SAVE_ITEMs => DoAPI_SAVE_ITEMs(),
                STEP.API_SAVE_STAGEs => DoAPI_SAVE_STAGEs(),
                STEP.API_SAVE_SKILLs => DoAPI_SAVE_SKILLs(),
                STEP.API_RELOAD_DATA => ReloadAfterSave(),
                _ => StepTable.Find(StepRoute.Save, m_eSTEP) is { } vRow
                    ? RunCall(vRow, [lNewVersion])
                    : AwaitAnswer(StepRoute.Save),
            };
        }
    }

    protected virtual IEnumerator DoAPI_SAVE_RESOURCEs()
    {
        for (var eType = KQ_ResourceType.adv_point; eType <= KQ_ResourceType.Territory_key; eType++)
        {
            if (KQ_ResourceData.GetData(eType) is { } vData)
                m_vResources.TryAdd(eType, vData.a_iCountMAX);
        }

        return SaveRows(
            STEP.API_SAVE_RESOURCEs,
            m_vResources.Select(vResource =>
            {
                var vRow = AddSender(JsonNode.Object());
                KQ_JSONCtrl.SetString(vRow, "v4", (int)vResource.Key);
                KQ_JSONCtrl.SetString(vRow, "v5", vResource.Value);
                return vRow;
            })
        );
    }

    protected virtual IEnumerator DoAPI_SAVE_CHARs() =>
        SaveRows(STEP.API_SAVE_CHARs, RowsOfSlots(vCharacter => [vCharacter.ToAPI()]));

    protected virtual IEnumerator DoAPI_SAVE_ITEMs() =>
        SaveRows(
            STEP.API_SAVE_ITEMs,
            RowsOfSlots(vCharacter => vCharacter.a_vITEMs.Select(vItem => ItemRow(vCharacter, vItem)))
        );

    protected virtual IEnumerator DoAPI_SAVE_STAGEs() =>
        SaveRows(
            STEP.API_SAVE_STAGEs,
            RowsOfSlots(vCharacter => vCharacter.a_dicSTAGEs.Values.Select(vStage => vStage.ToAPI()))
        );

    protected virtual IEnumerator DoAPI_SAVE_SKILLs() =>
        SaveRows(
            STEP.API_SAVE_SKILLs,
            RowsOfSlots(vCharacter => vCharacter.a_dicSKILLs.Values.Select(vSkill => SkillRow(vCharacter, vSkill)))
        );

    private static JsonNode? ItemRow(KQ_CharacterDB vCharacter, KQ_ItemBase vItem)
    {
        var vRow = vItem.ToAPI();
        for (var eSet = KQ_GearSetType.set_0; eSet < KQ_GearSetType.count; eSet++)
        {
            KQ_JSONCtrl.SetString(
                vRow,
                $"v{13 + (int)eSet}",
                vItem is KQ_GearItem vGear && vCharacter.IsEquipped(vGear, eSet) ? 1 : 0
            );
        }

        return vRow;
    }

    private static JsonNode? SkillRow(KQ_CharacterDB vCharacter, KQ_CharSkillBase vSkill)
    {
        var vRow = vSkill.ToAPI();
        KQ_JSONCtrl.SetString(vRow, "v7", vCharacter.IsEquippedSkills(vSkill) ? 1 : 0);
        return vRow;
    }

    private IEnumerable<JsonNode> RowsOfSlots(Func<KQ_CharacterDB, IEnumerable<JsonNode?>> onRowsOf)
    {
        for (var iSlot = 0; iSlot < m_btSlotCount; iSlot++)
        {
            foreach (var vRow in m_vCHARs[iSlot] is { } vCharacter ? onRowsOf(vCharacter).OfType<JsonNode>() : [])
            {
                KQ_JSONCtrl.SetString(AddSender(vRow), "v4", iSlot);
                yield return vRow;
            }
        }
    }

    /// <summary>Adds the device and the account to a row that is sent in a "DATA" list.</summary>
    private JsonNode AddSender(JsonNode vRow)
    {
        KQ_JSONCtrl.SetString(vRow, "v2", Device.Current.Id);
        KQ_JSONCtrl.SetString(vRow, "v3", m_lSerialNO);
        return vRow;
    }

    // The five lists have consecutive steps, and the commit follows the last. Retry brings the chain back here.
    private IEnumerator SaveRows(STEP eSTEP, IEnumerable<JsonNode> vRows)
    {
        var vList = JsonNode.Array(vRows);
        if (vList.Count > 0)
            yield return RunCall(StepTable.Find(StepRoute.Save, eSTEP)!, [Uri.EscapeDataString(vList.ToString())]);

        if (vList.Count == 0 || m_eSTEP == STEP.Next)
            m_eSTEP = eSTEP + 1;
    }

    private IEnumerator ReloadAfterSave()
    {
        yield return RunLoad(StepRoute.Load, STEP.API_LOAD_ACCOUNT);
        UpdateSTATs();
        m_eSTEP = STEP.Completed;
    }

    private void AskToTakeOver(STEP eSTEP) =>
        Ask(
            Localization.Get("text_key_change_device"),
            ContinueKEY,
            [MoveTo(eSTEP)],
            IgnoreKEY,
            [MoveTo(STEP.Completed)],
            true
        );
}
