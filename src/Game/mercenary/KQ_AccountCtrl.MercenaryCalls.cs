using static Orvane.Wire.KQ_JSONCtrl;

namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    private const int TrainingUnavailable = -20;

    /// <summary>The hero whose training has yet to be saved.</summary>
    public KQ_CharacterDB? Trainee => KQ_ResMGR.a_inst.a_bMainGame ? GetCharDB(KQ_ResMGR.a_inst.a_btTrainee) : null;

    private long CurrentCharNo => GetCharacterDB()?.a_lSerialNO ?? 0;

    /// <param name="btRankType">1 for the total ranking, 0 for the weekly one.</param>
    public IEnumerator DoAPI_RANKING_MERCENARY(byte btType, int iPage, byte btRankType, Callback? vResultDelegate) =>
        LoadStepFromAPI(
            STEP.API_RANKING_MERCENARY,
            null,
            m_strGameDB,
            CurrentCharNo,
            btType,
            iPage,
            btRankType,
            vResultDelegate
        );

    public void OnAPI_RANKING_MERCENARY(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResultDelegate) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                if (vReply.Rows("table0") is not [var vHead, ..] || GetCharacterDB() is not { } vHero)
                    return;

                var eKind = (KQ_MercenaryKindType)GetBYTE(vHead, "btMercenaryType");
                vHero.a_vMercenaryData.SetWeekPoint(eKind, WeekPointOf(vReply));
                if (CurrentScreen?.a_vTotalRankingCTRL.OrNull() is not { } vWindow)
                    return;

                var vOwn = new tagRANKINGINFO
                {
                    m_iRanking = GetINT(vHead, "iRank"),
                    m_strNickName = a_strNickName,
                    m_btClassID = (byte)(a_btSlotIndex + 1),
                    m_lEXP = vHero.a_lEXP,
                    m_iMercenaryPoint = vHero.a_vMercenaryData.GetPoint(
                        eKind,
                        bWeek: GetBYTE(vHead, "btRankType") == 0
                    ),
                };
                var vRows = vReply.Rows("table1").Select(vRow => MercenaryOf(vRow, "iRank"));
                vWindow.RankMercenaryResult(vOwn, GetINT(vHead, "iSecond"), [.. vRows]);
                ExecDelegate(vResultDelegate);
            });

    public IEnumerator DoAPI_LOAD_MERCENARY_INFO(byte btType, Callback? vResultDelegate) =>
        LoadStepFromAPI(STEP.API_LOAD_MERCENARY_INFO, null, m_strGameDB, CurrentCharNo, btType, vResultDelegate);

    public void OnAPI_LOAD_MERCENARY_INFO(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResultDelegate
    ) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                // A menu that has been opened since has asked for itself, perhaps about the other kind.
                if (
                    vReply["table0"] is not { } vTable
                    || CurrentScreen?.a_vMercenaryRegisterMenuCTRL is not { } vMenu
                    || (vResultDelegate != null && vResultDelegate.Target != vMenu)
                )
                {
                    return;
                }

                var vBest = vReply.Rows("table1") is [var vRow, ..]
                    ? MercenaryOf(vRow, "btRank")
                    : new tagRANKINGINFO { m_strNickName = "", m_btClassID = KQ_MercenaryRegisterMenuCtrl.Nobody };
                var vOwn = vTable[0];
                vMenu.ResetWeekInfoData(
                    GetINT(vOwn, "iWeekRank"),
                    vBest,
                    GetFLOAT(vOwn, "fWeekPercent"),
                    GetINT(vOwn, "iRewardSecond"),
                    WeekPointOf(vReply)
                );
                vMenu.ResetTotalInfoData(GetINT(vOwn, "iTotalRank"));
                ExecDelegate(vResultDelegate);
            });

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
                null,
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

    public void OnAPI_SAVE_MERCENARY_POINT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .RetryOtherCodes()
            .Apply(vReply =>
            {
                m_bAPIResultFail = vReply.Rows("table1") is [] || vReply.Rows("table2") is [];
                if (vReply["table1"] is { } vPoints)
                    GetCharacterDB()?.a_vMercenaryData.SaveMercenaryPoint(vPoints);
                if (!m_bAPIResultFail && vReply.Rows("table2")[0] is var vGain && GetINT(vGain, "Mercenary Type") == 0)
                    KQ_ResMGR.a_inst.AddMercenaryPoint(GetINT(vGain, "Current Point"));
            });

    /// <summary>Also for the screens to which an invitation leads out of a running training.</summary>
    public void SaveMiniGameIfPlayed()
    {
        if (KQ_ResMGR.a_inst.a_bMainGame)
            Start(DoAPI_SAVE_MINI_GAME());
    }

    /// <summary>The window may be closed in the middle of a training.</summary>
    public Coroutine? SaveMiniGameBeforeQuit()
    {
        KQ_ResMGR.a_inst.a_vNetworkCtrl.DoMinigameStop();
        return this.Exists() && KQ_ResMGR.a_inst.a_bMainGame ? Start(DoAPI_SAVE_MINI_GAME()) : null;
    }

    public IEnumerator DoAPI_SAVE_MINI_GAME()
    {
        var vHero = Trainee ?? GetCharacterDB();
        var vData = vHero?.a_vMercenaryData ?? new();
        return APIUpdate(
            STEP.API_SAVE_MINI_GAME,
            null,
            m_strGameDB,
            vHero?.a_lSerialNO ?? 0,
            vData.a_iMiniGameScore,
            vData.a_fMiniGamePlayTime
        );
    }

    public void OnAPI_SAVE_MINI_GAME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var iCode = GetResultCode(vRESULT, 0);
        Reply(vRESULT, bERROR || iCode == TrainingUnavailable || vRESULT?.Rows("table1") is [])
            .Accept(iCode)
            .Apply(vReply =>
            {
                m_bAPIResultFail = iCode != 0;

                // A training that has been opened again meanwhile is ahead of this answer, and saves in its turn.
                if (CurrentScreen?.a_vMiniGameCtrl.OrNull() is not { a_bHasPlayed: true })
                    TakeTraining(vReply);
            });
    }

    public IEnumerator DoAPI_MINI_GAME_CLEAR(
        int iMercenaryGrade,
        int iGameScore,
        float fPlayTime,
        Callback? vDelegate
    ) =>
        APIUpdate(
            STEP.API_MINI_GAME_CLEAR,
            null,
            m_strGameDB,
            CurrentCharNo,
            iMercenaryGrade,
            iGameScore,
            fPlayTime,
            vDelegate
        );

    public void OnAPI_MINI_GAME_CLEAR(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResultDelegate)
    {
        var iCode = GetResultCode(vRESULT, 0);

        // The service has taken the training, also where the rest of the answer fails.
        if (!bERROR && GetResultCode(vRESULT) == 0)
            KQ_ResMGR.a_inst.a_bMainGame = false;

        var bIncomplete =
            iCode == 0 && ((string[])["table1", "table2", "table3"]).Any(strTable => vRESULT?.Rows(strTable) is []);
        Reply(vRESULT, bERROR || iCode == TrainingUnavailable || bIncomplete)
            .RefuseSilently()
            .Apply(
                vReply =>
                {
                    TakeTraining(vReply);
                    OnAPI_RESOURCE_UPDATE(vReply["table2"]);
                    KQ_ResMGR.a_inst.SaveMiniGameCount(a_btSlotIndex);
                    KQ_MiniGameReward.Open(vReply["table3"], SHOW_ACTION_TYPE.MiniGame);
                },
                vResultDelegate
            );
    }

    /// <summary>-1 when the reply does not tell.</summary>
    private static int WeekPointOf(JsonNode vReply) =>
        vReply.Rows("table2") is [var vRow, ..] ? GetINT(vRow, "iPoint") : -1;

    private static tagRANKINGINFO MercenaryOf(JsonNode vRow, string strRankKEY) =>
        new()
        {
            m_iRanking = GetINT(vRow, strRankKEY),
            m_strNickName = Get(vRow, "strNickName", ""),
            m_btClassID = GetBYTE(vRow, "btClassID"),
            m_lEXP = GetLONG(vRow, "lEXP"),
            m_iMercenaryPoint = GetINT(vRow, "iMercenaryPoint"),
            m_lCharNo = GetLONG(vRow, "lCharNo"),
            m_btGameDB = GetBYTE(vRow, "btGameDB"),
        };

    private void TakeTraining(JsonNode vReply)
    {
        (Trainee ?? GetCharacterDB())?.a_vMercenaryData.SaveMiniGame(vReply["table1"]!);
        KQ_ResMGR.a_inst.a_bMainGame = false;
    }
}
