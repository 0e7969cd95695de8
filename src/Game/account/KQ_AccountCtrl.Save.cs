namespace Orvane.Game;

// Saves the account: one web call begins the save, others send the data, and the last one commits it. After that, the
// account is loaded again.
public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Error code of the commit if another device plays the account. The other calls send
    /// <see cref="HeldByOtherDevice"/>.
    /// </summary>
    public const int HeldByOtherDeviceAtCommit = -3;

    /// <summary>Saves the account. <paramref name="onFinish"/> also runs if the save has failed.</summary>
    public virtual IEnumerator Save(Callback? onFinish)
    {
        var lNewVersion = GetServerDateNow().Ticks;
        yield return StartWhenFree(SaveToAPI(lNewVersion), onEnd: () =>
        {
            SaveToFILE(lNewVersion);
            ExecDelegate(onFinish);
        });
    }

    public virtual void SaveToLocal() => SaveToFILE(GetServerDateNow().Ticks);

    /// <summary>Continues the save. If another device is playing the account, asks whether to take it over.</summary>
    public virtual void OnAPI_BEGIN_SAVE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        const int Failed = -1;

        switch (IsValidReply(vRESULT, bERROR) ? GetResultCode(vRESULT) : Failed)
        {
            case HeldByOtherDevice:
                // BS stands for "begin save".
                AskToTakeOver(STEP.API_STEAL_DEVICE_FOR_BS);
                break;
            case Failed:
                RetrySAVE(ConnectError, STEP.API_BEGIN_SAVE);
                break;
            default:
                m_eSTEP = STEP.API_SAVE_ACCOUNT;
                break;
        }
    }

    /// <summary>
    /// Loads the account again after the save. If another device has taken the account over meanwhile, asks whether to
    /// take it back.
    /// </summary>
    public virtual void OnAPI_COMMIT_SAVE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        // The commit has other error codes than the calls before it.
        const int Failed = -2;

        switch (IsValidReply(vRESULT, bERROR) ? GetResultCode(vRESULT, iDefault: Failed) : Failed)
        {
            case HeldByOtherDeviceAtCommit:
                // CS stands for "commit save".
                AskToTakeOver(STEP.API_STEAL_DEVICE_FOR_CS);
                break;
            case Failed:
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

    /// <summary>
    /// Handles the reply to a step of the save: sets the next step, or asks the player whether to retry this one.
    /// </summary>
    /// <returns>True if the step has failed.</returns>
    public bool OnAPI_SAVE(JsonNode? vRESULT, bool bERROR, string? strERROR, STEP eRetry, STEP eNEXT)
    {
        const int AccountNotFound = -1;
        const int NotSaved = -2;

        var hasReply = IsValidReply(vRESULT, bERROR);
        if (hasReply && GetResultCode(vRESULT) is not (AccountNotFound or NotSaved))
        {
            m_eSTEP = eNEXT;
            return false;
        }

        // Without a connection, the player must at least be able to leave the screen where heroes are selected.
        if (!hasReply)
            ReleaseBackButton();

        RetrySAVE(ConnectError, eRetry);
        return true;
    }

    /// <summary>
    /// Checks the reply to a step that has sent several rows. It contains a reply for each row. Offers a retry at the
    /// first one that has failed.
    /// </summary>
    public void OnAPI_SAVE_JSON(JsonNode? vRESULT, bool bERROR, string? strERROR, STEP eRetry, STEP eNEXT)
    {
        if (!IsValidReply(vRESULT, bERROR) || vRESULT.Rows("DATA") is not { Count: > 0 } vParts)
        {
            RetrySAVE(ConnectError, eRetry);
            return;
        }

        foreach (var vPart in vParts)
        {
            var bHasFailed = OnAPI_SAVE(vPart, bERROR: false, strERROR, eRetry, eNEXT);
            if (bHasFailed)
                return;
        }
    }

    /// <summary>Runs the steps of the save one after another, until one of them sets "Completed".</summary>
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

                // All other steps in the table are a single web call.
                _ when StepTable.Find(StepRoute.Save, m_eSTEP) is { } vRow => RunCall(vRow, [lNewVersion]),

                // The player is being asked what to do.
                _ => WaitForAnswer(StepRoute.Save),
            };
        }
    }

    /// <summary>Saves the amounts of all resources. Those that the account lacks get their maximum first.</summary>
    protected virtual IEnumerator DoAPI_SAVE_RESOURCEs()
    {
        AddMissingResources();
        return SaveRows(
            STEP.API_SAVE_RESOURCEs,
            m_vResources.Select(vResource => CreateResourceRow(vResource.Key, vResource.Value))
        );
    }

    private void AddMissingResources()
    {
        // These are the points and keys that refill by themselves.
        for (var eType = KQ_ResourceType.adv_point; eType <= KQ_ResourceType.Territory_key; eType++)
        {
            if (KQ_ResourceData.GetData(eType) is { } vData)
                m_vResources.TryAdd(eType, vData.a_iCountMAX);
        }
    }

    private JsonNode CreateResourceRow(KQ_ResourceType eType, long lAmount)
    {
        // In what the client sends, columns have numbers instead of names.
        const string TypeColumn = "v4";
        const string AmountColumn = "v5";

        var vRow = AddSender(JsonNode.Object());
        KQ_JSONCtrl.SetString(vRow, TypeColumn, (int)eType);
        KQ_JSONCtrl.SetString(vRow, AmountColumn, lAmount);
        return vRow;
    }

    protected virtual IEnumerator DoAPI_SAVE_CHARs() =>
        SaveRows(STEP.API_SAVE_CHARs, RowsOfSlots(vHero => [vHero.ToAPI()]));

    protected virtual IEnumerator DoAPI_SAVE_ITEMs() =>
        SaveRows(
            STEP.API_SAVE_ITEMs,
            RowsOfSlots(vHero => vHero.a_vITEMs.Select(vItem => CreateItemRow(vHero, vItem)))
        );

    protected virtual IEnumerator DoAPI_SAVE_STAGEs() =>
        SaveRows(STEP.API_SAVE_STAGEs, RowsOfSlots(vHero => vHero.a_dicSTAGEs.Values.Select(vStage => vStage.ToAPI())));

    protected virtual IEnumerator DoAPI_SAVE_SKILLs() =>
        SaveRows(
            STEP.API_SAVE_SKILLs,
            RowsOfSlots(vHero => vHero.a_dicSKILLs.Values.Select(vSkill => CreateSkillRow(vHero, vSkill)))
        );

    /// <summary>Returns the row of an item. From "v13" on, it tells in which gear sets the item is equipped.</summary>
    private static JsonNode? CreateItemRow(KQ_CharacterDB vHero, KQ_ItemBase vItem)
    {
        var vRow = vItem.ToAPI();
        for (var eSet = KQ_GearSetType.set_0; eSet < KQ_GearSetType.count; eSet++)
        {
            var bEquipped = vItem is KQ_GearItem vGear && vHero.IsEquipped(vGear, eSet);
            KQ_JSONCtrl.SetString(vRow, $"v{13 + (int)eSet}", bEquipped ? 1 : 0);
        }

        return vRow;
    }

    private static JsonNode? CreateSkillRow(KQ_CharacterDB vHero, KQ_CharSkillBase vSkill)
    {
        var vRow = vSkill.ToAPI();
        KQ_JSONCtrl.SetString(vRow, "v7", vHero.IsEquippedSkills(vSkill) ? 1 : 0);
        return vRow;
    }

    /// <summary>
    /// Returns the rows to save of all heroes, for example of their items. Adds the device, the account and the hero's
    /// slot to each.
    /// </summary>
    /// <param name="vGetRows">Returns the rows of one hero.</param>
    private IEnumerable<JsonNode> RowsOfSlots(Func<KQ_CharacterDB, IEnumerable<JsonNode?>> vGetRows)
    {
        const string SlotColumn = "v4";

        for (var iSlot = 0; iSlot < m_btSlotCount; iSlot++)
        {
            if (m_vCHARs[iSlot] is not { } vHero)
                continue;

            foreach (var vRow in vGetRows(vHero).OfType<JsonNode>())
            {
                AddSender(vRow);
                KQ_JSONCtrl.SetString(vRow, SlotColumn, iSlot);
                yield return vRow;
            }
        }
    }

    /// <summary>Adds the device and the account to a row that is sent to the service. Returns the same row.</summary>
    private JsonNode AddSender(JsonNode vRow)
    {
        KQ_JSONCtrl.SetString(vRow, "v2", Device.Current.Id);
        KQ_JSONCtrl.SetString(vRow, "v3", m_lSerialNO);
        return vRow;
    }

    /// <summary>
    /// Sends rows, and continues with the next step if that has succeeded. If there are no rows, sends nothing. After a
    /// retry, the save runs this step again.
    /// </summary>
    private IEnumerator SaveRows(STEP eSTEP, IEnumerable<JsonNode> vRows)
    {
        var vList = JsonNode.Array(vRows);
        if (vList.Count > 0)
            yield return RunCall(StepTable.Find(StepRoute.Save, eSTEP)!, [Uri.EscapeDataString(vList.ToString())]);

        // The steps that send rows have consecutive numbers, and the commit comes after the last of them.
        if (vList.Count == 0 || m_eSTEP == STEP.Next)
            m_eSTEP = eSTEP + 1;
    }

    private IEnumerator ReloadAfterSave()
    {
        yield return RunLoad(StepRoute.Load, STEP.API_LOAD_ACCOUNT);
        UpdateSTATs();
        m_eSTEP = STEP.Completed;
    }

    /// <summary>Asks whether to continue on this device, because another one is playing the account.</summary>
    /// <param name="eSTEP">The step that takes the account over.</param>
    private void AskToTakeOver(STEP eSTEP) =>
        Ask(
            Localization.Get("text_key_change_device"),
            ContinueKEY,
            [MoveTo(eSTEP)],
            IgnoreKEY,
            [MoveTo(STEP.Completed)],
            bClosingMeansSecond: true
        );
}
