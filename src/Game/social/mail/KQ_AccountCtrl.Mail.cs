namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_LOAD_MAIL(Callback? onFinish) => LoadBehindWaitPopup(STEP.API_LOAD_MAIL, onFinish);

    /// <summary>Replaces the mail in the mailbox with the loaded mail.</summary>
    public void OnAPI_LOAD_MAIL(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckOptionalLoad(vRESULT, bERROR, STEP.API_LOAD_MAIL))
            return;

        if (GetResultCode(vRESULT) == 0)
            KQ_MailMGR.a_inst.LoadMailData(vRESULT["table1"]);

        m_eSTEP = STEP.Completed;
    }

    /// <summary>Collects the mail that is selected in <see cref="KQ_MailMGR"/>.</summary>
    /// <param name="vLetterBox">Shows what was collected.</param>
    /// <param name="onFinish">Runs only if something was collected.</param>
    public IEnumerator DoAPI_MAIL_GETREWARD(KQ_LetterBoxCtrl? vLetterBox, Callback? onFinish)
    {
        var vMails = KQ_MailMGR.a_inst;
        if (vMails.a_lSelectedGUIDs.Count == 0)
            yield break;

        var vDATA = JsonNode.Array(vMails.a_lSelectedGUIDs.Select(CreateCollectRow));
        vMails.a_vResultMailGUID.Clear();

        // The caller may be a popup that closes before the reply comes, so the account itself continues.
        var onCollected = CreateEventDelegate(this, nameof(ShowCollectedMail), vLetterBox, onFinish);
        yield return APIUpdate(STEP.API_MAIL_GETREWARD, onCollected, Uri.EscapeDataString(vDATA.ToString()));
    }

    /// <summary>Creates the row that asks for one mail. The service names its columns "v2" to "v6".</summary>
    private JsonNode CreateCollectRow(long lMailGUID)
    {
        const int iFirstColumn = 2;

        var iChoiceFromBundle = KQ_MailMGR.a_inst.a_iSelectID;
        object[] vValues =
        [
            Device.Current.Id,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            lMailGUID,
            iChoiceFromBundle,
        ];
        var vRow = JsonNode.Object();
        for (var i = 0; i < vValues.Length; i++)
            KQ_JSONCtrl.SetString(vRow, $"v{iFirstColumn + i}", FieldText.Format(vValues[i]));

        return vRow;
    }

    /// <summary>
    /// Handles the reply to collected mail, which has a result for each mail. If the service has refused all of them, a
    /// message tells why. If it has refused only some, the mailbox tells why when it shows the rewards.
    /// </summary>
    public void OnAPI_MAIL_GETREWARD(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var vMails = KQ_MailMGR.a_inst;
        vMails.ClearResults();

        // If the service has failed, the player is asked whether to collect the same mail again. So it stays selected
        // until all is well.
        var vResults = IsValidReply(vRESULT, bERROR) ? vRESULT.Rows("DATA") : [];
        if (!CheckOrOfferRetry(bPassed: vResults.Count > 0))
            return;
        if (!HandleMailResults(vResults))
            return;

        vMails.a_lSelectedGUIDs.Clear();
        vMails.a_vResultMailGUID.ForEach(vMails.DeleteMail);

        var bAllRefused = vMails.a_vResultMailGUID.Count == 0 && vMails.a_strRefusal != "";
        EndCollecting(bFailed: bAllRefused);
        if (bAllRefused)
            ShowMessage(vMails.a_strRefusal);
    }

    /// <summary>
    /// Applies the results, which are in the order in which the mail was selected. Returns false if the service has
    /// failed. Then the player is asked whether to retry.
    /// </summary>
    private bool HandleMailResults(IReadOnlyList<JsonNode> vResults)
    {
        var vSelected = KQ_MailMGR.a_inst.a_lSelectedGUIDs;
        for (var i = 0; i < vResults.Count; i++)
        {
            if (!HandleMailResult(vResults[i], vSelected.ElementAtOrDefault(i)))
                return false;
        }

        return true;
    }

    /// <summary>Ends the call. If it has failed, its callback does not run, which would show the rewards.</summary>
    private void EndCollecting(bool bFailed)
    {
        m_bAPIResultFail = bFailed;
        m_eSTEP = bFailed ? STEP.Completed : STEP.Next;
    }

    /// <summary>Applies the result for one mail. Returns false if the service has failed.</summary>
    private bool HandleMailResult(JsonNode vPart, long lMailGUID)
    {
        const int iInvalidReply = -1;
        const int iServiceFailed = -2;

        var vMails = KQ_MailMGR.a_inst;
        var iResult = IsValidReply(vPart, bERROR: false) ? GetResultCode(vPart) : iInvalidReply;
        var bHasFailed = iResult is iInvalidReply or iServiceFailed;
        if (!CheckOrOfferRetry(bPassed: !bHasFailed))
            return false;

        // A hero with too little room in the bag may still have got a part of the mail.
        ApplyCollectedMail(vPart);
        if (iResult < 0)
            vMails.a_strRefusal = DescribeMailRefusal(iResult);

        if (iResult == MailErrorCode.MailNotFound)
            vMails.DeleteMail(lMailGUID);

        return true;
    }

    /// <summary>Loads the players to whom the player can send gold, which are their friends.</summary>
    /// <param name="onFinish">
    /// Gets an array of <see cref="KQ_FriendRequestResponse"/>. Runs once for each game database that has sent heroes.
    /// </param>
    public IEnumerator DoAPI_LOAD_SENDGOLD_TARGETS(
        [CallbackArguments(typeof(KQ_FriendRequestResponse[]))] Callback? onFinish
    ) => LoadStepFromAPI(STEP.API_LOAD_SENDGOLD_TARGETS, vWaitUI: null, m_strGameDB, m_lSerialNO, onFinish);

    public void OnAPI_LOAD_SENDGOLD_TARGETS(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? onFinish) =>
        Reply(vRESULT, bERROR)
            .MustSucceed()
            .Apply(vReply =>
            {
                var vTargets = ReadPlayers(vReply, "table0").ToArray();
                onFinish?.SetValue(0, vTargets);
                Start(UpdateSendGoldTargetInfo(vTargets.Select(vTarget => vTarget.a_iGameDB), onFinish));
            });

    /// <summary>
    /// Loads the heroes of the players who can get gold, with one call for each game database. The callback runs after
    /// each of them.
    /// </summary>
    /// <param name="vGAMEDBs">Game databases that have the heroes of these players.</param>
    public IEnumerator UpdateSendGoldTargetInfo(IEnumerable<int> vGAMEDBs, Callback? onFinish)
    {
        // The array is a copy, because the list of players can change during the calls.
        foreach (var iGameDB in vGAMEDBs.Distinct().ToArray())
        {
            yield return LoadHeroes(
                KQ_API.kq_load_sendgold_target_info,
                iGameDB,
                btType: 0,
                nameof(OnAPI_LOAD_SENDGOLD_TARGET_INFO),
                onFinish
            );
        }
    }

    /// <summary>Adds the loaded heroes to the players in the callback's first value, and runs the callback.</summary>
    public void OnAPI_LOAD_SENDGOLD_TARGET_INFO(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? onFinish = null,
        Callback? onRetry = null
    )
    {
        var vHeroes = ReadHeroes(vRESULT, bERROR, onRetry);
        if (vHeroes == null)
            return;

        var vTargets = onFinish?.Values.ElementAtOrDefault(0) as KQ_FriendRequestResponse[] ?? [];
        foreach (var (lAccountNo, lExp, eClass) in vHeroes)
        {
            var vTarget = Array.Find(vTargets, vTarget => vTarget.a_lUserID == lAccountNo);
            vTarget?.CanUpdateTailInfo(lAccountNo, lExp, eClass);
        }

        ExecDelegate(onFinish);
    }

    /// <summary>Searches for a player by name, to send them gold.</summary>
    /// <param name="onFinish">Gets an array with the found player. Does not run if there is none.</param>
    public IEnumerator DoAPI_LOAD_SENDGOLD_TARGET_SEARCH(
        string strGameDB,
        string strName,
        [CallbackArguments(typeof(KQ_FriendRequestResponse[]))] Callback? onFinish
    ) =>
        LoadStepFromAPI(STEP.API_LOAD_SENDGOLD_TARGET_SEARCH, null, strGameDB, Uri.EscapeDataString(strName), onFinish);

    public void OnAPI_LOAD_SENDGOLD_TARGET_SEARCH(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        int iGameDB,
        string strName,
        Callback? onFinish
    ) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply => OnSendGoldTargetFound(vReply, bERROR, strERROR, iGameDB, strName, onFinish));

    /// <summary>Sends gold to another player, or returns gold that the player does not accept.</summary>
    /// <param name="lMailNo">The mail whose gold is returned. 0 to send the player's own gold.</param>
    public IEnumerator DoAPI_SEND_GOLD(
        KQ_MailType eMailType,
        string strMailType,
        long lReceiveAccNo,
        string strTitle,
        string strMessage,
        int iResourceID,
        int iShopID,
        int iCount,
        long lMailNo,
        Callback? onFinish
    ) =>
        APIUpdate(
            STEP.API_SEND_GOLD,
            onFinish,
            m_strGameDB,
            m_lSerialNO,
            (byte)eMailType,
            Uri.EscapeDataString(strMailType),
            lReceiveAccNo,
            Uri.EscapeDataString(strTitle),
            Uri.EscapeDataString(strMessage),
            iResourceID,
            iShopID,
            iCount,
            lMailNo
        );

    /// <summary>
    /// Handles the reply to sent or returned gold. Only a hero whose level is too low gets a message.
    /// </summary>
    public void OnAPI_SEND_GOLD(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        Reply(vRESULT, bERROR)
            .SuppressErrors()
            .OnError(MailErrorCode.LevelTooLow, ShowRequiredLevel)
            .Apply(vReply => OnAPI_RESOURCE_UPDATE(vReply["table1"]));

        static void ShowRequiredLevel()
        {
            var iLevel = KQ_FormulaData.GetSendGoldMinimumLevel();
            CurrentScreen?.ShowBriefMessage(Localization.Format("text_key_ui_send_gold_minimum_level", iLevel));
        }
    }

    /// <summary>Returns a text that tells the player why they could not collect a mail.</summary>
    private static string DescribeMailRefusal(int iResult) =>
        iResult switch
        {
            MailErrorCode.MailNotFound => Localization.Get("text_key_mail_gone"),
            MailErrorCode.NoRoom => Localization.Get("text_key_mail_no_room"),
            MailErrorCode.WrongClass => Localization.Get("text_key_mail_other_hero"),
            MailErrorCode.BagFull => Localization.Get("text_key_mail_no_room_in_bag"),
            MailErrorCode.NotEnoughOdin => Localization.Get("text_key_error_odin_shortage"),
            _ => Localization.Format("text_key_error_refused", iResult),
        };

    /// <summary>
    /// Adds the contents of collected mail to the account, and remembers them for the message about the rewards.
    /// </summary>
    private void ApplyCollectedMail(JsonNode vPart)
    {
        const string strResources = "table1";
        const string strItems = "table2";
        const string strMails = "table3";
        const string strNewAmounts = "table4";

        RememberResources(vPart.Rows(strResources));
        if (vPart.Rows(strItems).Count > 0)
            AddNewItems(vPart[strItems]);

        KQ_MailMGR.a_inst.a_vResultItemGUID.AddRange(GuidsIn(strItems));
        KQ_MailMGR.a_inst.a_vResultMailGUID.AddRange(GuidsIn(strMails));
        OnAPI_RESOURCE_UPDATE(vPart[strNewAmounts]);

        IEnumerable<long> GuidsIn(string strTable) =>
            vPart.Rows(strTable).Select(vRow => KQ_JSONCtrl.GetLONG(vRow, "GUID"));
    }

    /// <summary>Adds the resources in collected mail to those that the message about the rewards will list.</summary>
    private static void RememberResources(IReadOnlyList<JsonNode> vGains)
    {
        var vMails = KQ_MailMGR.a_inst;
        foreach (var vGain in vGains)
        {
            var eType = (KQ_ResourceType)KQ_JSONCtrl.GetINT(vGain, "Type");

            // The message is only about mail that the player has seen in the mailbox.
            var bIsInMailbox = vMails.ContainsMail(KQ_JSONCtrl.GetLONG(vGain, "GUID"));
            if (eType <= 0 || !bIsInMailbox)
                continue;

            var lSoFar = vMails.a_dicResultResources.GetValueOrDefault(eType);
            vMails.a_dicResultResources[eType] = lSoFar + KQ_JSONCtrl.GetLONG(vGain, "Count");
        }
    }

    /// <summary>
    /// Counts what the collected mail contained for the player's missions, and shows it. Items are shown as cards in a
    /// window, which then updates the mailbox. Other rewards are shown by the mailbox itself.
    /// </summary>
    private IEnumerator ShowCollectedMail(KQ_LetterBoxCtrl? vLetterBox, Callback? onFinish)
    {
        KQ_MissionMGR.a_inst.ProgressMission();
        yield return DoAPI_MISSIONS_UPDATE(null);

        if (!ShowCollectedItems(vLetterBox))
        {
            // This writes the message that OnGetMailRewardComplete shows.
            KQ_MailMGR.a_inst.ResetGetRewardApiResult();
            vLetterBox.OrNull()?.OnGetMailRewardComplete();
        }

        ExecDelegate(onFinish);
    }

    /// <summary>Opens the window with the collected items. Returns false if there are none.</summary>
    private static bool ShowCollectedItems(KQ_LetterBoxCtrl? vLetterBox)
    {
        var iCount = KQ_MailMGR.a_inst.a_vResultItemGUID.Count;
        if (iCount == 0)
            return false;

        var vWindow = KQ_ShopResultItemCtrl.Open(KQ_RewardType.Mail, SHOW_ACTION_TYPE.Pick, iCount, vCards =>
            vCards.a_vMailCtrl = vLetterBox
        );
        return vWindow.Exists();
    }

    /// <summary>
    /// Handles the result of a search by name. A player in another game database is searched for again there, because
    /// only that database has their hero.
    /// </summary>
    /// <param name="iAskedDB">The game database that has sent this reply.</param>
    /// <param name="strName">The name as it was sent, which is escaped for a URL.</param>
    private void OnSendGoldTargetFound(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        int iAskedDB,
        string strName,
        Callback? onFinish
    )
    {
        if (!IsValidReply(vRESULT, bERROR) || vRESULT["table0"]?[0] is not { } vRow)
            return;

        if (KQ_JSONCtrl.GetLONG(vRow, "Account No") <= 0)
        {
            CurrentScreen?.ShowBriefMessage(Localization.Get("text_key_not_found_friend"));
            return;
        }

        var iGameDB = KQ_JSONCtrl.GetINT(vRow, "Game DB");
        if (iGameDB != iAskedDB)
        {
            var onReply = CreateEventDelegate(
                this,
                nameof(OnSendGoldTargetFound),
                null,
                false,
                null,
                iGameDB,
                strName,
                onFinish
            );
            Start(KQ_APICtrl.ExecAPI(KQ_API.kq_load_sendgold_target_search, onReply, $"{iGameDB}", strName));
            return;
        }

        var vPlayer = KQ_FriendRequestResponse.ReadWithHero(vRow, iGameDB, Uri.UnescapeDataString(strName));
        onFinish?.SetValue(0, new[] { vPlayer });
        ExecDelegate(onFinish);
    }
}
