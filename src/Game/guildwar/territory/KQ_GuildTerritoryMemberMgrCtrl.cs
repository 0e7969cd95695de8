using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Panel in which the player chooses the party for a territory battle: up to four guild members, whose heroes fight as
/// bots beside the player.
/// </summary>
public class KQ_GuildTerritoryMemberMgrCtrl : KQ_Component
{
    [Needed]
    public KQ_GuildMemberItemCtrl m_vMySlot = null!;

    [Needed]
    public KQ_GuildMemberItemCtrl[] m_vMemberSlot = [];

    /// <summary>
    /// Lets the keyboard focus start at the first free slot. Disabled if no member can be added.
    /// </summary>
    [Needed]
    public FocusStart m_vFreeSlotStart = null!;

    [Needed]
    public PriceButton m_vStartButton = null!;

    [Needed]
    public Sprite m_vPicture = null!;

    [Needed]
    public Label m_vAreaName = null!,
        m_vAreaLevel = null!,
        m_vWavePoints = null!;

    /// <summary>All heroes that <see cref="OnClickAuto"/> has loaded, in the order of the guild's members.</summary>
    private readonly List<KQ_TerritoryAlong> m_vGuildMemberDetailInfo = [];

    /// <summary>The party by slot. Null if the slot is free.</summary>
    private readonly KQ_TerritoryAlong?[] m_vSlotHeroes = new KQ_TerritoryAlong?[4];

    /// <summary>Number of territory keys for which the start button shows the price.</summary>
    private long m_lShownKeys;

    public KQ_GuildMemberItemCtrl a_vMySlot => m_vMySlot;

    public KQ_GuildMemberItemCtrl[] a_vMemberSlot => m_vMemberSlot;

    /// <summary>Guild members who are not in the party yet.</summary>
    public IEnumerable<KQ_GuildMember> Candidates =>
        Account.a_vGuildMembers.Where(vMember => CanJoinParty(vMember.a_lMemberID));

    /// <summary>The party that the game remembers until the next battle.</summary>
    private static List<KQ_TerritoryAlong> Party => KQ_TerritoryConfig.Held.a_vTerritoryMemberList;

    /// <summary>The territory that is selected in the battle tab.</summary>
    private static KQ_GuildTerritoryAreaItemCtrl? Area =>
        (KQ_GuildUI.Current?.a_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildBattleInnerFrame)?.a_vCurrSelectedArea;

    /// <summary>What a territory battle costs: an entry in keys, and one in odin.</summary>
    private static IEnumerable<KQ_ShopData> Prices
    {
        get
        {
            var vEntries = KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.territory) ?? [];
            return vEntries.Select(vEntry => vEntry.a_vShopData);
        }
    }

    /// <summary>Index of the first free slot, or -1 if the party is full.</summary>
    private int FirstFreeSlot => Array.IndexOf(m_vSlotHeroes, null);

    /// <summary>Creates the record of a guild member's hero. Returns null if the member has no hero.</summary>
    public static KQ_CharacterDB? GetCharacterDB(KQ_TerritoryAlong? vAlong)
    {
        if (vAlong == null || KQ_ClassData.GetClassData(vAlong.a_eClassType) == null)
            return null;

        return KQ_CharacterDB.CreateDB(
            vAlong.a_vGEARs,
            vAlong.a_vSKILLs,
            vAlong.a_vCOSTUMEs,
            vAlong.a_vANCIENTs,
            vAlong.a_lExp,
            (byte)vAlong.a_eClassType,
            vAlong.a_eGearSet
        );
    }

    /// <summary>Returns whether the player pays with odin, because they have too few territory keys.</summary>
    public static bool GetUseOdin()
    {
        int? iPriceInKeys = Prices
            .FirstOrDefault(vPrice => vPrice.a_ePriceType == KQ_ShopPriceType.terrikey)
            ?.a_iPriceValue;
        return Account.GetResources(KQ_ResourceType.Territory_key) < iPriceInKeys;
    }

    /// <summary>Opens the panel for the selected territory, with the party of the last battle.</summary>
    public void Activate()
    {
        Owner.SetActive(true);
        ResetTerritoryMember();
        ShowOwnHero();
        ResetPriceType();

        var vTerritory = Area?.a_vDATA;
        var vStage = vTerritory == null ? null : TerritoryCard.StageOf(vTerritory);
        if (vTerritory != null && vStage != null)
            ShowTerritory(vTerritory, vStage);
    }

    private void ShowOwnHero()
    {
        var vOwnMember = Account.a_vMyGuildMember;
        var vHero = Account.GetCharacterDB();
        if (vOwnMember != null && vHero != null)
            m_vMySlot.ResetITEM(vOwnMember, vHero);

        m_vMySlot.Owner.SetActive(vOwnMember != null);

        // The player's own slot is neither taken nor free, so it shows none of these marks.
        m_vMySlot.m_vTerritorySlotActive.HideAll();
    }

    private void ShowTerritory(KQ_GuildTerritoryMapData vTerritory, KQ_StageData vStage)
    {
        m_vPicture.SpriteName = vStage.a_strStageImageNameKey;
        ResetFormatKEY(m_vAreaName, vTerritory.a_strMapNameKEY);
        ResetFormatKEY(m_vAreaLevel, "text_key_territory_level", vStage.a_iCoreLevel);

        int iWavePoints = KQ_GuildChartDataMgr.WarValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint);
        ResetFormatKEY(m_vWavePoints, "text_key_territory_wave_points", iWavePoints);
    }

    /// <summary>
    /// Puts the remembered party into the first slots. Players who have left the guild are removed from it.
    /// </summary>
    public void ResetTerritoryMember()
    {
        Array.Clear(m_vSlotHeroes);
        foreach (var (iSlot, vRow) in m_vMemberSlot.Index())
        {
            vRow.a_iTerritorySlotIndex = iSlot;
            vRow.OnActiveSlot(bTaken: false);
        }

        Party.RemoveAll(HasLeftGuild);
        foreach (var (iSlot, vAlong) in Party.Take(m_vSlotHeroes.Length).Index())
            SetSlot(iSlot, vAlong);
    }

    /// <summary>Shows the price on the start button, in keys or in odin.</summary>
    public void ResetPriceType()
    {
        bool bUsesOdin = GetUseOdin();
        var eCurrency = bUsesOdin ? KQ_ShopPriceType.odin : KQ_ShopPriceType.terrikey;
        var vPrice = Prices.LastOrDefault(vEntry => vEntry.a_ePriceType == eCurrency);
        if (vPrice == null)
            return;

        m_vStartButton.m_eResource = bUsesOdin ? KQ_ResourceType.odin : KQ_ResourceType.Territory_key;
        m_vStartButton.Show(vPrice.a_iPriceValue);
        m_vStartButton.m_vPrice.Text = $"X{vPrice.a_iPriceValue}";
    }

    public void OnClose(KQ_GameObjCtrl? vCtrl) => vCtrl.OrNull()?.Disable();

    /// <summary>Loads the hero of a member whom the player has chosen, and puts them into a slot.</summary>
    public void OnSelectGuildMember(KQ_GuildMember vMember, int iSlotIndex)
    {
        RunWithInputLocked(LoadHero(vMember, OnLoaded));

        void OnLoaded(KQ_TerritoryAlong vAlong)
        {
            bool bIsAdded = TryAddToParty(iSlotIndex, vAlong);
            if (bIsAdded)
                KQ_GuildUI.Current?.m_vGuildTerritoryInviteCTRL.Owner.SetActive(false);
        }
    }

    /// <summary>Fills the free slots with the members who have the most experience.</summary>
    public void OnClickAutoFormation() => FillFreeSlots(FillByExperience());

    /// <summary>
    /// Loads and adds one member after the other, the most experienced first. Stops if a hero cannot be loaded.
    /// </summary>
    private IEnumerator FillByExperience()
    {
        while (FirstFreeSlot >= 0)
        {
            // Candidates no longer contains the members who have already been added.
            var vNext = Candidates.MaxBy(vMember => vMember.a_lExp);
            if (vNext == null)
                yield break;

            bool bIsAdded = false;
            void OnAutoFormation(KQ_TerritoryAlong vAlong) => bIsAdded = TryAddToParty(FirstFreeSlot, vAlong);
            yield return LoadHero(vNext, OnAutoFormation);
            if (!bIsAdded)
                yield break;
        }
    }

    /// <summary>Fills the free slots with the members whose heroes have the best ratings.</summary>
    public void OnClickAuto() => FillFreeSlots(FillByRating());

    /// <summary>Loads the heroes of all members, and adds those with the best ratings.</summary>
    private IEnumerator FillByRating()
    {
        var vOthersWithHero = Account.a_vGuildMembers.FindAll(vMember =>
            vMember.a_lMemberID != Account.a_lSerialNO && vMember.a_eClassID != KQ_ClassType.none
        );

        // Load their heroes into m_vGuildMemberDetailInfo. If one is missing, it may be the best, so add nobody.
        yield return SetGuildMemberDetailInfo(vOthersWithHero);
        bool bIsHeroMissing = m_vGuildMemberDetailInfo.Count < vOthersWithHero.Count;
        if (bIsHeroMissing)
            yield break;

        var vRated =
            from vAlong in m_vGuildMemberDetailInfo
            let vHero = GetCharacterDB(vAlong)
            where vHero != null
            select (Along: vAlong, Rating: vHero.a_vAverageRating);
        var vBestFirst = vRated
            .OrderByDescending(vEntry => vEntry.Rating?.a_iRatingCode)
            .ThenByDescending(vEntry => vEntry.Rating?.a_iRatingLevel)
            .ThenByDescending(vEntry => vEntry.Rating?.a_lTotalEXP);

        // When the party is full, there is no free slot, and all others are refused.
        foreach (var (vAlong, _) in vBestFirst)
            TryAddToParty(FirstFreeSlot, vAlong);
    }

    /// <summary>Shows a member's hero in a slot. Returns false and changes nothing if the member has no hero.</summary>
    public bool SetSlot(int iSlotIndex, KQ_TerritoryAlong? vAlong)
    {
        var vHero = GetCharacterDB(vAlong);
        if (vHero == null)
            return false;

        m_vSlotHeroes[iSlotIndex] = vAlong;
        m_vMemberSlot[iSlotIndex].ResetITEM(vAlong!.a_vGuildMember, vHero);
        UpdateFocusStart();
        return true;
    }

    /// <summary>Remembers a member for the next battles. The same hero is only added once.</summary>
    public void AddTerritoryMember(KQ_TerritoryAlong? vAlong)
    {
        if (vAlong == null)
            return;

        bool bIsInParty = Party.Exists(vMember =>
            vMember.a_eClassType == vAlong.a_eClassType
            && vMember.a_vGuildMember.a_lMemberID == vAlong.a_vGuildMember.a_lMemberID
        );
        if (!bIsInParty)
            Party.Add(vAlong);
    }

    /// <summary>Removes the member in a slot from the remembered party.</summary>
    public void ClearSelectBotData(int iSlotIndex) =>
        Party.RemoveAll(vAlong => vAlong.a_vGuildMember.a_lMemberID == MemberInSlot(iSlotIndex));

    /// <summary>Makes a slot free.</summary>
    public void ClearBot(int iSlotIndex)
    {
        m_vSlotHeroes[iSlotIndex] = null;
        UpdateFocusStart();
    }

    /// <summary>Asks the service to start the battle, which costs a key or odin.</summary>
    public void OnClickStart()
    {
        var vArea = Area;
        if (vArea == null)
            return;

        // The service refuses a party with a player who has left the guild since this panel was opened.
        if (Party.Exists(HasLeftGuild))
            ResetTerritoryMember();

        // The call has room for five members, but a party has only four besides the player.
        RunWithInputLocked(
            Account.DoAPI_GUILD_TERRITORY_JOIN(
                vArea.a_vStageCTRL.a_iStageID,
                bOdin: GetUseOdin(),
                MemberInSlot(0),
                MemberInSlot(1),
                MemberInSlot(2),
                MemberInSlot(3),
                lMemberID5: 0,
                CreateEventDelegate(this, nameof(OnTerritoryStart))
            )
        );
    }

    /// <summary>Loads the stage with the party when the service has accepted the battle.</summary>
    public void OnTerritoryStart()
    {
        var vArea = Area;
        var vTerritory = vArea?.a_vDATA;
        if (vArea == null || vTerritory == null)
            return;

        var vRecord = Account.GetCharacterDB()?.GetStageDB(vTerritory.a_iTerritoryStageID);
        if (vRecord == null)
            return;

        Account.a_btSelectedTerritoryID = (byte)vTerritory.a_iID;
        CreateBots(vRecord);
        vArea.a_vStageCTRL.LoadStage(vTerritory.a_iTerritoryStageID);
    }

    /// <summary>Prepares a bot for each party member, at the places that the stage has for bots.</summary>
    public void CreateBots(KQ_StageDB vRecord)
    {
        KQ_ResMGR.a_inst.ClearBOTs();
        foreach (var (vAlong, vPlace) in m_vSlotHeroes.Zip(vRecord.a_vStageData?.a_vStageBotData ?? []))
        {
            if (vAlong == null || vAlong.a_vGuildMember.a_eClassID == KQ_ClassType.none)
                continue;

            var vBot = CopyHero(vAlong);
            vBot.a_vPosition = vPlace.a_vPosition;
            vBot.a_vRotation = vPlace.a_vRotation;
            vBot.a_eRelationType = vPlace.a_eRelation;
            vBot.a_fRange = vPlace.a_fRange;
            KQ_ResMGR.a_inst.AddBOT(vBot);
        }
    }

    private static KQ_BOT CopyHero(KQ_TerritoryAlong vAlong) =>
        new()
        {
            a_vBotITEMs = vAlong.a_vGEARs,
            a_vBOTSKILLs = vAlong.a_vSKILLs,
            a_vBOTCOSTUMEs = vAlong.a_vCOSTUMEs,
            a_vANCIENTs = vAlong.a_vANCIENTs,
            a_lBotExp = vAlong.a_lExp,
            a_eGearSet = vAlong.a_eGearSet,
            a_eBotClassType = vAlong.a_eClassType,
            a_strBotNickName = vAlong.a_vGuildMember.a_strMemberName,
            a_strGuildName = Account.a_vGuild?.a_strGuildName ?? "",
            a_iGuildSymbolID = Account.a_vGuild?.a_iSymbolID ?? KQ_GuildListBase.NoSymbol,
        };

    /// <summary>Updates the price, because the player may get a new key while the panel is open.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        long lKeys = Account.GetResources(KQ_ResourceType.Territory_key);
        if (lKeys == m_lShownKeys)
            return;

        m_lShownKeys = lKeys;
        ResetPriceType();
    }

    /// <summary>
    /// Lets the keyboard focus start at a free slot, unless there is no member left who could be added.
    /// </summary>
    private void UpdateFocusStart() => m_vFreeSlotStart.Enabled = Candidates.Any();

    private static bool HasLeftGuild(KQ_TerritoryAlong vAlong) =>
        Account.a_vGuildMembers.Count > 0 && Account.GetGuildMember(vAlong.a_vGuildMember.a_lMemberID) == null;

    private static Coroutine? RunWithInputLocked(IEnumerator vWork) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.StartWithInputLocked(vWork);

    private static IEnumerator LoadHero(KQ_GuildMember vMember, Action<KQ_TerritoryAlong> onLoaded) =>
        Account.DoAPI_GUILD_LOAD_USERINFO(
            vMember.a_btGameDB,
            vMember.a_lMemberID,
            new Callback(new HeroRequest(vMember, onLoaded), nameof(HeroRequest.OnUserDetailInfo))
        );

    /// <summary>
    /// Fills the free slots. If no member is left afterwards, moves the keyboard focus to the start button, because the
    /// player has nothing more to choose. If the battle costs odin, they have to go there themselves.
    /// </summary>
    private IEnumerator FillSlotsAndMoveFocus(IEnumerator vFillSlots)
    {
        yield return RunWithInputLocked(vFillSlots);
        bool bCanAddMember = FirstFreeSlot >= 0 && m_vFreeSlotStart.Enabled;
        if (!bCanAddMember && !GetUseOdin())
            FocusOrder.MoveFocusTo(m_vStartButton.m_vButton.Owner);
    }

    /// <summary>Runs the coroutine that fills the free slots, or says that there is nobody to add.</summary>
    private void FillFreeSlots(IEnumerator vFilling)
    {
        var hasFreeSlot = FirstFreeSlot >= 0;
        if (hasFreeSlot && !Candidates.Any())
            ShowToast("text_key_territory_no_mates");
        else
            Start(FillSlotsAndMoveFocus(vFilling));
    }

    /// <summary>
    /// Fills <see cref="m_vGuildMemberDetailInfo"/> with the heroes of these members, and of nobody else. Only loads
    /// heroes that the list did not have before. Stops at the first one that cannot be loaded.
    /// </summary>
    private IEnumerator SetGuildMemberDetailInfo(List<KQ_GuildMember> vMembers)
    {
        var dicLoaded = m_vGuildMemberDetailInfo.ToDictionary(vAlong => vAlong.a_vGuildMember.a_lMemberID);
        m_vGuildMemberDetailInfo.Clear();
        foreach (var vMember in vMembers)
        {
            if (dicLoaded.TryGetValue(vMember.a_lMemberID, out var vLoaded))
            {
                m_vGuildMemberDetailInfo.Add(vLoaded);
                continue;
            }

            // OnAutoDetailInfo adds the loaded hero to the list. It does not run if the request fails.
            int iCountBefore = m_vGuildMemberDetailInfo.Count;
            yield return LoadHero(vMember, OnAutoDetailInfo);
            bool bHasFailed = m_vGuildMemberDetailInfo.Count == iCountBefore;
            if (bHasFailed)
                yield break;
        }
    }

    private void OnAutoDetailInfo(KQ_TerritoryAlong vAlong) => m_vGuildMemberDetailInfo.Add(vAlong);

    /// <summary>Returns the account number of the member in a slot, or 0 if the slot is free.</summary>
    private long MemberInSlot(int iSlotIndex) =>
        m_vSlotHeroes.ElementAtOrDefault(iSlotIndex)?.a_vGuildMember.a_lMemberID ?? 0;

    /// <summary>Returns whether this is another player who is not in the party yet.</summary>
    private bool CanJoinParty(long lMemberID) =>
        lMemberID != Account.a_lSerialNO
        && !Array.Exists(m_vSlotHeroes, vAlong => vAlong?.a_vGuildMember.a_lMemberID == lMemberID);

    /// <summary>Adds a member to the party. Returns false if the slot is taken or the member cannot join.</summary>
    private bool TryAddToParty(int iSlotIndex, KQ_TerritoryAlong vAlong)
    {
        bool bIsFreeSlot = iSlotIndex >= 0 && m_vSlotHeroes[iSlotIndex] == null;
        if (!bIsFreeSlot || !CanJoinParty(vAlong.a_vGuildMember.a_lMemberID))
            return false;

        bool bHasHero = SetSlot(iSlotIndex, vAlong);
        if (!bHasHero)
            return false;

        // Remember the member for the next battle.
        AddTerritoryMember(vAlong);
        return true;
    }

    /// <summary>Remembers whose hero was requested, because the reply does not say it.</summary>
    private sealed record HeroRequest(KQ_GuildMember Member, Action<KQ_TerritoryAlong> OnLoaded)
    {
        public void OnUserDetailInfo(
            long lEXP,
            KQ_ClassType eClass,
            KQ_GearItem?[] vGEARs,
            KQ_CharSkillBase[] vSKILLs,
            KQ_CostumeItem?[]? vCOSTUMEs,
            KQ_AncientForce[]? vANCIENTs,
            KQ_GearSetType eGearSet
        ) => OnLoaded(new(lEXP, eGearSet, eClass, vGEARs, vSKILLs, vCOSTUMEs, vANCIENTs, Member));
    }
}

/// <summary>List of the guild members who can be put into a free slot of the party.</summary>
public class KQ_GuildTerritoryInviteMgrCtrl : KQ_SimpleComp
{
    [Needed]
    public GuildList m_vList = null!;

    /// <summary>Lists the members who can be put into a slot.</summary>
    /// <param name="vSlot">Not used, because the index is enough.</param>
    public void ResetCTRL(KQ_GuildMemberItemCtrl vSlot, int iSlotIndex)
    {
        var vPartyPanel = KQ_GuildUI.Current?.m_vGuildTerritoryMemberPopupCtrl;
        m_vList.Show(
            KQ_GuildManagementInnerFrame.m_strGuildListItem,
            vPartyPanel?.Candidates,
            (KQ_GuildMemberItemCtrl vRow, KQ_GuildMember vMember) =>
            {
                var onTap = CreateEventDelegate(
                    vPartyPanel,
                    nameof(vPartyPanel.OnSelectGuildMember),
                    vMember,
                    iSlotIndex
                );
                vRow.ResetITEM(vMember, Account.a_vGuild, onTap);

                // Hide the button for succeeding an absent owner. ResetITEM may have shown it, but this list is only
                // for choosing a party.
                vRow.m_vSucceedOwnerBtn.SetActive(false);
            }
        );
    }
}
