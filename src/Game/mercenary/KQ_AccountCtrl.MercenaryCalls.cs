using static Orvane.Wire.KQ_JSONCtrl;

namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    /// <summary>Error code: the hero cannot train at the moment.</summary>
    private const int TrainingUnavailable = -20;

    /// <summary>Value of "btRankType" in the request and reply of a ranking.</summary>
    private const byte WeeklyRanking = 0;

    /// <summary>The hero whose training result has not been saved yet, or null.</summary>
    public KQ_CharacterDB? Trainee => HasUnsavedTraining ? GetCharDB(KQ_ResMGR.a_inst.a_btTrainee) : null;

    private static bool HasUnsavedTraining
    {
        get => KQ_ResMGR.a_inst.a_bMainGame;
        set => KQ_ResMGR.a_inst.a_bMainGame = value;
    }

    /// <summary>Serial number of the selected hero, or 0 if none is selected.</summary>
    private long CurrentCharNo => GetCharacterDB()?.a_lSerialNO ?? 0;

    /// <summary>Loads a page of a mercenary ranking for the rankings window.</summary>
    /// <param name="btType">The <see cref="KQ_MercenaryKindType"/>.</param>
    /// <param name="btRankType">1 for the total ranking, 0 for the weekly one.</param>
    public IEnumerator DoAPI_RANKING_MERCENARY(byte btType, int iPage, byte btRankType, Callback? vResultDelegate) =>
        LoadStepFromAPI(
            STEP.API_RANKING_MERCENARY,
            vWaitUI: null,
            m_strGameDB,
            CurrentCharNo,
            btType,
            iPage,
            btRankType,
            vResultDelegate
        );

    /// <summary>
    /// Notes the hero's weekly points, and shows the loaded page of the ranking if the rankings window is open.
    /// </summary>
    public void OnAPI_RANKING_MERCENARY(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResultDelegate) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                var vHero = GetCharacterDB();
                var vOwnRank = vReply.Rows("table0").FirstOrDefault();
                if (vOwnRank == null || vHero == null)
                    return;

                var eKind = (KQ_MercenaryKindType)GetBYTE(vOwnRank, "btMercenaryType");
                vHero.a_vMercenaryData.SetWeekPoint(eKind, ReadWeekPoints(vReply));

                var vWindow = CurrentScreen?.a_vTotalRankingCTRL.OrNull();
                if (vWindow == null)
                    return;

                bool bWeek = GetBYTE(vOwnRank, "btRankType") == WeeklyRanking;
                var vOwnEntry = new tagRANKINGINFO
                {
                    m_iRanking = GetINT(vOwnRank, "iRank"),
                    m_strNickName = a_strNickName,
                    m_btClassID = (byte)(a_btSlotIndex + 1),
                    m_lEXP = vHero.a_lEXP,
                    m_iMercenaryPoint = vHero.a_vMercenaryData.GetPoint(eKind, bWeek),
                };
                var vEntries = vReply.Rows("table1").Select(vRow => ReadRankingEntry(vRow, "iRank"));
                vWindow.RankMercenaryResult(vOwnEntry, GetINT(vOwnRank, "iSecond"), [.. vEntries]);
                ExecDelegate(vResultDelegate);
            });

    /// <summary>
    /// Loads the hero's mercenary ranks and the best mercenary of the week for the registration menu.
    /// </summary>
    public IEnumerator DoAPI_LOAD_MERCENARY_INFO(byte btType, Callback? vResultDelegate) =>
        LoadStepFromAPI(STEP.API_LOAD_MERCENARY_INFO, null, m_strGameDB, CurrentCharNo, btType, vResultDelegate);

    /// <summary>Shows the loaded ranks in the registration menu.</summary>
    public void OnAPI_LOAD_MERCENARY_INFO(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResultDelegate
    ) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                var vMenu = CurrentScreen?.a_vMercenaryRegisterMenuCTRL;
                var vOwnTable = vReply["table0"];
                if (vOwnTable == null || vMenu == null)
                    return;

                // The menu may have been closed and opened again since this request. The new menu sends a request
                // itself, perhaps for the other kind of points.
                bool bFromOldMenu = vResultDelegate != null && vResultDelegate.Target != vMenu;
                if (bFromOldMenu)
                    return;

                var vOwnRanks = vOwnTable[0];
                var vBestRow = vReply.Rows("table1").FirstOrDefault();
                var vBest =
                    vBestRow != null
                        ? ReadRankingEntry(vBestRow, "btRank")
                        : new tagRANKINGINFO { m_strNickName = "", m_btClassID = KQ_MercenaryRegisterMenuCtrl.Nobody };
                vMenu.ResetWeekInfoData(
                    iRanking: GetINT(vOwnRanks, "iWeekRank"),
                    vRanking: vBest,
                    fPercent: GetFLOAT(vOwnRanks, "fWeekPercent"),
                    iSecond: GetINT(vOwnRanks, "iRewardSecond"),
                    iWeekPoint: ReadWeekPoints(vReply)
                );
                vMenu.ResetTotalInfoData(GetINT(vOwnRanks, "iTotalRank"));
                ExecDelegate(vResultDelegate);
            });

    /// <summary>Saves the mercenary points that the player has earned in a stage. Does nothing for 0 points.</summary>
    /// <param name="iRate">Number of hired heroes who have earned the points, or 1 for the mercenary itself.</param>
    /// <param name="iBossIndex">Index of the boss that the raid has reached, from 0.</param>
    public IEnumerator DoAPI_SAVE_MERCENARY_POINT(
        KQ_MercenaryKindType eType,
        int iSavePoint,
        int iRate,
        int iBossIndex,
        int iStageID
    )
    {
        if (iSavePoint != 0)
        {
            yield return APIUpdate(
                STEP.API_SAVE_MERCENARY_POINT,
                onFinish: null,
                m_strGameDB,
                CurrentCharNo,
                (byte)eType,
                iSavePoint,
                iRate,
                iBossIndex,
                iStageID
            );
        }
    }

    /// <summary>
    /// Applies the saved points to the hero, and adds points that the hero has earned as a mercenary to the run log.
    /// </summary>
    public void OnAPI_SAVE_MERCENARY_POINT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                m_bAPIResultFail = vReply.Rows("table1") is [] || vReply.Rows("table2") is [];

                var vPoints = vReply["table1"];
                if (vPoints != null)
                    GetCharacterDB()?.a_vMercenaryData.SaveMercenaryPoint(vPoints);

                if (m_bAPIResultFail)
                    return;

                var vGain = vReply.Rows("table2")[0];
                bool bEarnedAsMercenary = GetINT(vGain, "Mercenary Type") == (int)KQ_MercenaryKindType.Selection;
                if (bEarnedAsMercenary)
                    KQ_ResMGR.a_inst.AddMercenaryPoint(GetINT(vGain, "Current Point"));
            });

    /// <summary>
    /// Saves the training result if the player has trained since the last save. Also called when an invitation takes
    /// the player to another screen in the middle of a training.
    /// </summary>
    public void SaveMiniGameIfPlayed()
    {
        if (HasUnsavedTraining)
            Start(DoAPI_SAVE_MINI_GAME());
    }

    /// <summary>
    /// Stops a running training and saves its result. Runs when the player closes the game's window during a training.
    /// </summary>
    public Coroutine? SaveMiniGameBeforeQuit()
    {
        KQ_ResMGR.a_inst.a_vNetworkCtrl.DoMinigameStop();
        return this.Exists() && HasUnsavedTraining ? Start(DoAPI_SAVE_MINI_GAME()) : null;
    }

    /// <summary>Sends the score and play time of the hero whose training has not been saved yet.</summary>
    public IEnumerator DoAPI_SAVE_MINI_GAME()
    {
        // There is no trainee if no training waits to be saved. Then the last result of the selected hero is sent
        // again, which changes nothing.
        var vHero = Trainee ?? GetCharacterDB();
        var vData = vHero?.a_vMercenaryData ?? new();
        return APIUpdate(
            STEP.API_SAVE_MINI_GAME,
            onFinish: null,
            m_strGameDB,
            vHero?.a_lSerialNO ?? 0,
            vData.a_iMiniGameScore,
            vData.a_fMiniGamePlayTime
        );
    }

    /// <summary>
    /// Applies the saved training result. The service may have saved it even if its reply reports an error.
    /// </summary>
    public void OnAPI_SAVE_MINI_GAME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        int iCode = GetResultCode(vRESULT, iDefault: 0);
        bool bIsMissing = vRESULT?.Rows("table1") is [];
        bool bIsSaved = !bIsMissing && iCode != TrainingUnavailable;
        Reply(vRESULT, bERROR || !bIsSaved)
            .TreatAsSuccess(iCode)
            .Apply(vReply => OnTrainingSaved(vReply, bReportsError: iCode != 0));
    }

    private void OnTrainingSaved(JsonNode vReply, bool bReportsError)
    {
        // After an error, the callback of the call does not run, although the result is saved.
        m_bAPIResultFail = bReportsError;

        // If the player has opened the training again, its score is newer than this reply and is saved later.
        bool bIsTrainingAgain = CurrentScreen?.a_vMiniGameCtrl.OrNull()?.a_bHasPlayed == true;
        if (!bIsTrainingAgain)
            ApplySavedTraining(vReply);
    }

    /// <summary>Claims the reward of a training grade whose target score has been reached.</summary>
    public IEnumerator DoAPI_MINI_GAME_CLEAR(
        int iMercenaryGrade,
        int iGameScore,
        float fPlayTime,
        Callback? vDelegate
    ) =>
        APIUpdate(
            STEP.API_MINI_GAME_CLEAR,
            onFinish: null,
            m_strGameDB,
            CurrentCharNo,
            iMercenaryGrade,
            iGameScore,
            fPlayTime,
            vDelegate
        );

    /// <summary>
    /// Applies the cleared training grade and its reward, and lets the player pick one of five reward cards.
    /// </summary>
    public void OnAPI_MINI_GAME_CLEAR(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResultDelegate)
    {
        // The service has saved the training even if the rest of its reply is incomplete, so it must not be saved
        // again.
        if (ReportsSuccess(vRESULT, bERROR))
            HasUnsavedTraining = false;

        // Reply asks the player whether to retry if this is true. Other error codes need no message.
        bool bOffersRetry = bERROR || IsUnusable(vRESULT);
        Reply(vRESULT, bERROR: bOffersRetry)
            .SuppressErrors()
            .Apply(
                vReply =>
                {
                    ApplySavedTraining(vReply);
                    OnAPI_RESOURCE_UPDATE(vReply["table2"]);
                    KQ_ResMGR.a_inst.SaveMiniGameCount(a_btSlotIndex);
                    KQ_MiniGameReward.Open(vReply["table3"], SHOW_ACTION_TYPE.MiniGame);
                },
                vResultDelegate
            );
    }

    /// <summary>Returns whether the service could not save a cleared training, or its reply is incomplete.</summary>
    private static bool IsUnusable(JsonNode? vRESULT)
    {
        // A success cannot be applied without its tables.
        int iCode = GetResultCode(vRESULT, iDefault: 0);
        return iCode == TrainingUnavailable || (iCode == 0 && LacksTable(vRESULT));
    }

    /// <summary>
    /// Returns whether the reply to a cleared training lacks the saved training, the changed resources or the prizes on
    /// the cards.
    /// </summary>
    private static bool LacksTable(JsonNode? vRESULT)
    {
        string[] strNeededTables = ["table1", "table2", "table3"];
        return strNeededTables.Any(strTable => vRESULT?.Rows(strTable) is []);
    }

    /// <summary>Returns whether the reply has a result code, and that code reports no error.</summary>
    private static bool ReportsSuccess(JsonNode? vRESULT, bool bERROR) =>
        !bERROR && GetResultCode(vRESULT, iDefault: -1) == 0;

    /// <summary>Returns the hero's weekly points from a reply, or -1 if the reply does not contain them.</summary>
    private static int ReadWeekPoints(JsonNode vReply)
    {
        var vRow = vReply.Rows("table2").FirstOrDefault();
        return vRow == null ? -1 : GetINT(vRow, "iPoint");
    }

    /// <summary>Reads an entry of a mercenary ranking.</summary>
    /// <param name="strRankColumn">Name of the column with the rank, which differs between the replies.</param>
    private static tagRANKINGINFO ReadRankingEntry(JsonNode vRow, string strRankColumn) =>
        new()
        {
            m_iRanking = GetINT(vRow, strRankColumn),
            m_strNickName = Get(vRow, "strNickName", ""),
            m_btClassID = GetBYTE(vRow, "btClassID"),
            m_lEXP = GetLONG(vRow, "lEXP"),
            m_iMercenaryPoint = GetINT(vRow, "iMercenaryPoint"),
            m_lCharNo = GetLONG(vRow, "lCharNo"),
            m_btGameDB = GetBYTE(vRow, "btGameDB"),
        };

    /// <summary>Notes the training result that the service has saved, so that it is not saved again.</summary>
    private void ApplySavedTraining(JsonNode vReply)
    {
        var vHero = Trainee ?? GetCharacterDB();
        vHero?.a_vMercenaryData.SaveMiniGame(vReply["table1"]!);
        HasUnsavedTraining = false;
    }
}
