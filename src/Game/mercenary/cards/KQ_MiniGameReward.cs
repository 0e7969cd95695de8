namespace Orvane.Game;

/// <summary>A prize on one of the five cards.</summary>
/// <param name="btHIT">1 for a jackpot.</param>
/// <param name="btFake">0 for the prize that the player gets, any other number for the prizes shown beside it.</param>
public sealed record KQ_MiniGameRewardDATA(
    KQ_ResourceType m_eResourceType,
    int m_ResourceCount,
    byte btHIT,
    byte btFake
)
{
    /// <summary>True for the prize that the player gets.</summary>
    public bool IsGranted => btFake == 0;

    /// <summary>True for a prize that is celebrated.</summary>
    public bool IsJackpot => btHIT == 1;

    public static KQ_MiniGameRewardDATA Read(JsonNode vRow) =>
        new(
            (KQ_ResourceType)KQ_JSONCtrl.GetINT(vRow, "ID"),
            KQ_JSONCtrl.GetINT(vRow, "Count"),
            KQ_JSONCtrl.GetBYTE(vRow, "HIT"),
            KQ_JSONCtrl.GetBYTE(vRow, "Fake")
        );
}

/// <summary>
/// Popup in which the player picks one of five cards. It shows five prizes and shuffles the cards face down. The picked
/// card always shows the prize that the service has granted. The timers and tweens of its layout call the steps.
/// </summary>
public class KQ_MiniGameReward : KQ_SimpleComp
{
    /// <summary>Time in which the picked card moves to the middle.</summary>
    private const float PickSeconds = 0.2f;

    /// <summary>The cards. Each has tweens that move, scale and turn it, a timer and its index.</summary>
    [Needed]
    public SceneObject[] m_vCards = [];

    /// <summary>Item slots on the front sides, by card.</summary>
    [Needed]
    public KQ_ItemCtrl[] m_vIconCards = [];

    /// <summary>Front sides, by card.</summary>
    [Needed]
    public SceneObject[] m_vFaces = [];

    [Needed]
    public Label[] m_vNames = [];

    /// <summary>Back sides, by card. Each can fade out.</summary>
    [Needed]
    public SceneObject[] m_vIconCardBack = [];

    [Needed]
    public TouchArea[] m_vCardCollider = [];

    /// <summary>Position and size of the picked card. Null after the player has picked one.</summary>
    public SceneObject? m_vRewardEndTransform;

    /// <summary>Positions and sizes of the four other cards.</summary>
    [Needed]
    public SceneObject[] m_vFakeEndTransform = [];

    public SceneObject? m_vHitSound;

    public SceneObject?[]? m_vHitEffects;

    public LocalizedLabel? m_vTitleLocalize;

    /// <summary>Shown when the cards are dealt. Its timer starts the shuffling.</summary>
    public SceneObject? m_vDealt;

    /// <summary>Shown while the player can pick a card.</summary>
    public SceneObject? m_vPrompt;

    /// <summary>
    /// Hidden from the start of the shuffling until the prize is shown. If the prizes cannot be shuffled, the button
    /// stays visible, so that the player can close the popup.
    /// </summary>
    public SceneObject? m_vCloseButton;

    private int m_iRewardIndex;
    private KQ_MiniGameRewardDATA? m_vRewardData;
    private KQ_MiniGameRewardDATA[] m_vFakeDATAs = [];
    private bool m_bHasSpread = true;
    private bool m_bHasPicked;
    private bool m_bOthersRevealed;
    private Vector3[] m_vMingleCardPositions = [];
    private SHOW_ACTION_TYPE m_eACTION_TYPE;

    /// <summary>Opens the popup above the current screen. Returns null if that is not possible.</summary>
    public static KQ_MiniGameReward? Open(JsonNode? vDATA, SHOW_ACTION_TYPE eACTION_TYPE)
    {
        var vView = KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.AddPopup<KQ_MiniGameReward>(KQ_Constant.m_strMiniGameReward)
            .OrNull();
        vView?.ResetCTRL(vDATA, eACTION_TYPE);
        return vView;
    }

    /// <summary>Shuffles an array in place and returns it.</summary>
    public static T[] Shuffle<T>(T[] vDATAs)
    {
        for (int i = 0; i < vDATAs.Length; i++)
        {
            int iOther = LocalRandom.Range(0, vDATAs.Length);
            (vDATAs[i], vDATAs[iOther]) = (vDATAs[iOther], vDATAs[i]);
        }

        return vDATAs;
    }

    /// <summary>Deals the prizes of a reply. If their number is wrong, only the granted prize is shown.</summary>
    public void ResetCTRL(JsonNode? vDATA, SHOW_ACTION_TYPE eACTION_TYPE)
    {
        m_eACTION_TYPE = eACTION_TYPE;
        var bTraining = eACTION_TYPE == SHOW_ACTION_TYPE.MiniGame;
        ResetLocalizeKEY(m_vTitleLocalize, bTraining ? "text_key_ui_mini_game_reward" : "text_key_ui_melee_reward_box");

        KQ_MiniGameRewardDATA[] vPrizes = [.. vDATA?.Select(KQ_MiniGameRewardDATA.Read) ?? []];
        m_vRewardData = vPrizes.LastOrDefault(vPrize => vPrize.IsGranted);

        // These prizes are only shown on the other cards. The player does not get them.
        m_vFakeDATAs = Array.FindAll(vPrizes, vPrize => !vPrize.IsGranted);
        KQ_UIBase.a_vCurrentUI.OrNull()?.HideMenu(bHide: true);

        bool bHasOneGranted = vPrizes.Count(vPrize => vPrize.IsGranted) == 1;
        bool bCanDeal = bHasOneGranted && vPrizes.Length == m_vCards.Length;
        if (!bCanDeal)
        {
            ShowOnlyReward();
            return;
        }

        ResetCard(Shuffle(vPrizes));
        m_vCloseButton.OrNull()?.SetActive(false);
        m_vDealt.OrNull()?.SetActive(true);
    }

    /// <summary>Shows a prize on each card.</summary>
    public void ResetCard(KQ_MiniGameRewardDATA[] vDATAs)
    {
        foreach (var (i, vData) in vDATAs.Index())
        {
            m_vIconCards[i].ResetRecourceItem(vData.m_eResourceType, vData.m_ResourceCount);
            ResetFormatKEY(m_vNames[i], KQ_ResourceData.GetData(vData.m_eResourceType)?.a_strNameKey);
        }
    }

    /// <summary>Turns all cards face down.</summary>
    public void DoCardMingle()
    {
        foreach (var vCard in m_vCards)
        {
            vCard.Get<TurnTween>().OrNull()?.PlayForward();
            vCard.Get<KQ_TimerCtrl>().OrNull()?.Enabled = true;
        }
    }

    /// <summary>Replaces the front side by the back side when a card is half turned.</summary>
    public void CardChange(KQ_IndexCtrl vCard) => ShowSide(vCard.a_iIndex, bFront: false);

    /// <summary>Swaps the positions of the cards at random.</summary>
    public void ShuffleCardPosition()
    {
        foreach (var (vCard, vPosition) in m_vCards.Zip(Shuffle(CardPositions())))
            vCard.LocalPosition = vPosition;
    }

    /// <summary>Swaps the cards and moves them together, one after the other.</summary>
    public void DoCardGather()
    {
        ShuffleCardPosition();
        m_vMingleCardPositions = CardPositions();
        foreach (var (vCard, vPosition) in m_vCards.Zip(m_vMingleCardPositions))
            MoveCard(vCard, vPosition, MoveTweenOf(vCard).Delay, bForward: true);
    }

    /// <summary>Spreads the cards again, each to a random position. The card that arrived last leaves first.</summary>
    public void DoCardDisperse()
    {
        if (m_bHasPicked)
            return;

        ShuffleCardPosition();
        float[] fDelays = [.. m_vCards.Select(vCard => MoveTweenOf(vCard).Delay).Reverse()];
        foreach (var (vCard, vPosition, fDelay) in m_vCards.Zip(Shuffle(m_vMingleCardPositions), fDelays))
            MoveCard(vCard, vPosition, fDelay, bForward: false);
    }

    /// <summary>
    /// Called when the first card has stopped moving: once after the cards have come together, and again after they
    /// have spread. Only the second time lets the player pick a card.
    /// </summary>
    public void OnCardCollider()
    {
        m_bHasSpread = !m_bHasSpread;
        if (m_bHasSpread)
            AllowPick(true);
    }

    /// <summary>Picks a card with a key, if the player can pick one now.</summary>
    /// <param name="iPlace">Number of cards to the left of the card.</param>
    public void PickAt(int iPlace)
    {
        var vArea = m_vCardCollider.OrderBy(vCardArea => vCardArea.Owner.Position.X).ElementAtOrDefault(iPlace);
        if (vArea != null && vArea.Enabled)
            vArea.Owner.Get<Button>().OrNull()?.OnClick();
    }

    /// <summary>Puts the granted prize on the picked card, and moves this card to the middle.</summary>
    public void DoPick(KQ_IndexCtrl vCard)
    {
        var vMiddle = m_vRewardEndTransform.OrNull();
        if (m_bHasPicked || m_vRewardData == null || vMiddle == null)
            return;

        m_bHasPicked = true;
        m_iRewardIndex = vCard.a_iIndex;
        AllowPick(false);

        List<KQ_MiniGameRewardDATA> vPrizes = [.. Shuffle(m_vFakeDATAs)];
        vPrizes.Insert(m_iRewardIndex, m_vRewardData);
        ResetCard([.. vPrizes]);
        MoveTo(m_vCards[m_iRewardIndex], vMiddle);
        FadeOutOtherCards();
    }

    /// <summary>Moves a card to the place of another object, and gives it the size of that object.</summary>
    private static void MoveTo(SceneObject vCard, SceneObject vPlace)
    {
        var vMove = MoveTweenOf(vCard);
        vMove.From = vCard.LocalPosition;
        vMove.To = vPlace.LocalPosition;
        vMove.Duration = PickSeconds;
        vMove.Delay = 0;
        vMove.Restart();

        var vScale = ScaleTweenOf(vCard);
        vScale.From = vCard.LocalScale;
        vScale.To = vPlace.LocalScale;
        vScale.Duration = PickSeconds;
        vScale.Delay = 0;
        vScale.Restart();
    }

    /// <summary>Shows the prize on the picked card, and celebrates and announces a jackpot.</summary>
    public void OnCardOpen(KQ_IndexCtrl vCard)
    {
        int iCard = vCard.a_iIndex;
        ShowSide(iCard, bFront: true);

        // The card is still turned by 180 degrees, so its front side has to be turned back.
        m_vFaces[iCard].LocalEuler = new Vector3(0, 180, 0);
        m_vCloseButton.OrNull()?.SetActive(true);
        if (m_vRewardData is not { IsJackpot: true })
            return;

        m_vHitSound.OrNull()?.SetActive(true);
        m_vHitEffects.At(iCard).OrNull()?.SetActive(true);

        // The table of announcements lists all prizes under the kind "Level".
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Resource,
            SHOW_KIND.Level,
            m_eACTION_TYPE,
            (int)m_vRewardData.m_eResourceType,
            m_vRewardData.m_ResourceCount
        );
    }

    /// <summary>Shows the prizes on the four other cards, smaller and at the sides. Only works once.</summary>
    public void ResetFakePosition()
    {
        if (m_bOthersRevealed)
            return;

        m_bOthersRevealed = true;
        var vTilt = Rotations.FromEuler(new Vector3(0, 0, 20));
        var iOtherCards = Enumerable.Range(0, m_vCards.Length).Where(i => i != m_iRewardIndex);
        foreach (var (iCard, vTarget) in iOtherCards.Zip(m_vFakeEndTransform))
        {
            m_vCards[iCard].SetLocal(vTarget.LocalPosition, vTilt, vTarget.LocalScale);
            ShowSide(iCard, bFront: true);
        }
    }

    public void DoClose()
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        vScreen?.HideMenu(false);
        vScreen?.DestroyUI(Owner);
    }

    private static MoveTween MoveTweenOf(SceneObject vCard) => vCard.Get<MoveTween>()!;

    private static ScaleTween ScaleTweenOf(SceneObject vCard) => vCard.Get<ScaleTween>()!;

    /// <summary>Moves a card from its position in the row to the middle, or back if not forward.</summary>
    private static void MoveCard(SceneObject vCard, Vector3 vRowPosition, float fDelay, bool bForward)
    {
        var vMove = MoveTweenOf(vCard);
        var vScale = ScaleTweenOf(vCard);
        vMove.From = vRowPosition;
        vMove.Delay = fDelay;
        vScale.Delay = fDelay;
        vMove.Play(bForward);
        vScale.Play(bForward);
    }

    private void FadeOutOtherCards()
    {
        for (int iCard = 0; iCard < m_vIconCardBack.Length; iCard++)
        {
            if (iCard != m_iRewardIndex)
                m_vIconCardBack[iCard].Get<FadeTween>().OrNull()?.PlayForward();
        }
    }

    private Vector3[] CardPositions() => Array.ConvertAll(m_vCards, vCard => vCard.LocalPosition);

    private void ShowSide(int iCard, bool bFront)
    {
        m_vFaces[iCard].SetActive(bFront);
        m_vIconCardBack[iCard].SetActive(!bFront);
    }

    private void AllowPick(bool bAllow)
    {
        Array.ForEach(m_vCardCollider, vArea => vArea.Enabled = bAllow);
        m_vPrompt.OrNull()?.SetActive(bAllow);
    }

    /// <summary>
    /// Shows the granted prize on a single card, without shuffling. Hides all cards if there is none.
    /// </summary>
    private void ShowOnlyReward()
    {
        int iShownCards = m_vRewardData == null ? 0 : 1;
        foreach (var vCard in m_vCards.Skip(iShownCards))
            vCard.SetActive(false);

        if (m_vRewardData == null)
            return;

        m_vCards[0].LocalPosition = m_vRewardEndTransform.OrNull()?.LocalPosition ?? Vector3.Zero;
        ResetCard([m_vRewardData]);
    }
}
