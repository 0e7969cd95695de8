namespace Orvane.Game;

// Web calls that create or select a hero, delete the account, or move it to another sign-in.
public partial class KQ_AccountCtrl
{
    /// <summary>Error code of the service if the master of a guild tries to delete the account.</summary>
    public const int GuildMasterMustStay = -1;

    /// <summary>Creates a hero. The caller must have selected the slot before.</summary>
    public IEnumerator DoAPI_CREATE_CHAR(
        byte btSlot,
        KQ_InfluenceType eInfluence,
        KQ_ElementType eElement,
        Callback? onFinish
    ) =>
        APIUpdate(
            STEP.API_CREATE_CHAR,
            onFinish,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            btSlot,
            (byte)eInfluence,
            (int)eElement
        );

    /// <summary>Loads the account again after a hero was created, to get the items and skills of the hero.</summary>
    public IEnumerator DoAPI_CREATE_CHAR_LOAD_DATA(Callback? vResponse) =>
        LoadFromAPI(STEP.API_CREATE_CHAR_LOAD_DATA, vWaitUI: null, [vResponse]);

    public IEnumerator DoAPI_CHARACTER_SELECT(byte btSlot, Callback? onFinish) =>
        APIUpdate(STEP.API_CHARACTER_SELECT, onFinish, m_strGameDB, Device.Current.Id, m_lSerialNO, btSlot);

    /// <summary>Deletes the account, and then signs the player out.</summary>
    public IEnumerator DoAPI_DELETE_ACCOUNT()
    {
        var bWasInSync = m_bDBSync;
        var onDeleted = CreateEventDelegate(KQ_AccountMGR.a_inst, nameof(KQ_AccountMGR.SignOutOfDeletedAccount));
        yield return APIUpdate(STEP.API_DELETE_ACCOUNT, onDeleted, m_lSerialNO);

        // If no reply has arrived, only a new login shows whether the account still exists.
        if (bWasInSync && !m_bDBSync)
            KQ_AccountMGR.a_inst.GoToLogin();
    }

    /// <summary>
    /// Moves a guest's account, which has been played without a sign-in, to the id with which the guest signs in now.
    /// </summary>
    public IEnumerator DoAPI_CHANGE_ACCID(string strNewID, KQ_AccountType eNewType)
    {
        object[] vSent = [Uri.EscapeDataString(strNewID), (byte)eNewType];
        yield return StartWhenFree(
            RunLoad(StepRoute.Direct, STEP.API_CHANGE_ACCID, vWaitUI: null, vSent),
            onEnd: CompleteSignIn
        );

        void CompleteSignIn()
        {
            if (!m_bWasAbandoned)
                Start(KQ_AccountMGR.a_inst.OnChangeAccIDCompleted());
        }
    }

    /// <summary>
    /// Reads the serial number of the new hero, or tells the player that the hero could not be created.
    /// </summary>
    public void OnAPI_CREATE_CHAR(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckUpdate(vRESULT, bERROR))
            return;

        var lSerialNO = KQ_JSONCtrl.GetLONG(vRESULT["table0"]?[0], "SerialNo");
        var bIsCreated = GetResultCode(vRESULT, iDefault: 0) >= 0 && lSerialNO != 0;
        if (bIsCreated)
        {
            // The new hero is selected already.
            GetCharacterDB()!.a_lSerialNO = lSerialNO;
        }
        else
        {
            ShowMessage("text_key_ui_create_char_refused");
        }

        // The callback of the request only runs if this is false.
        m_bAPIResultFail = !bIsCreated;
        m_eSTEP = STEP.Completed;
    }

    public void OnAPI_CREATE_CHAR_LOAD_DATA(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        if (ReadTablePairs(vRESULT, bERROR, STEP.API_CREATE_CHAR_LOAD_DATA))
        {
            m_eSTEP = STEP.Completed;
            UpdateSTATs();
            ExecDelegate(vResponse);
        }
    }

    /// <summary>Selects the hero that the service has selected.</summary>
    public void OnAPI_CHARACTER_SELECT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckUpdate(vRESULT, bERROR) || !CheckOrOfferRetry(bPassed: GetResultCode(vRESULT) == 0))
        {
            ReleaseBackButton();
            return;
        }

        m_btSlotIndex = KQ_JSONCtrl.GetBYTE(vRESULT["table1"]?[0], m_strSlotIndex, m_btSlotIndex);
        m_eSTEP = STEP.Next;
    }

    public void OnAPI_DELETE_ACCOUNT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(GuildMasterMustStay, "text_key_cannot_delete_account_guild_master")
            .RetryOnOtherErrors()
            .Apply();

    /// <summary>Reads the new account id, or offers to try again.</summary>
    public void OnAPI_CHANGE_ACCID(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR) || GetResultCode(vRESULT) != 0)
        {
            RetryLOAD(Localization.Get("text_key_ui_login_error"), STEP.API_CHANGE_ACCID);
            return;
        }

        var vRow = vRESULT["table0"]?[0];
        m_eAccountType = (KQ_AccountType)KQ_JSONCtrl.GetBYTE(vRow, "Account Type");
        a_strAccountID = KQ_JSONCtrl.Get(vRow, "Account ID", "");
        m_eSTEP = STEP.Completed;
    }

    /// <summary>Lets the player leave the screen where heroes are selected, which waits for the service.</summary>
    private static void ReleaseBackButton() => (CurrentScreen as KQ_CharacterUI).OrNull()?.EnableBackButton(true);
}
