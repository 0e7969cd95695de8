namespace Orvane.Game;

/// <summary>What one card of the pick shows.</summary>
public sealed record KQ_MiniGameRewardDATA(
    KQ_ResourceType m_eResourceType,
    int m_ResourceCount,
    byte btHIT,
    byte btFake
)
{
    public static KQ_MiniGameRewardDATA Of(JsonNode vRow) =>
        new(
            (KQ_ResourceType)KQ_JSONCtrl.GetINT(vRow, "ID"),
            KQ_JSONCtrl.GetINT(vRow, "Count"),
            KQ_JSONCtrl.GetBYTE(vRow, "HIT"),
            KQ_JSONCtrl.GetBYTE(vRow, "Fake")
        );
}

/// <summary>
/// Shows five prizes, mixes them face down, and turns the picked card into the one that has been granted.
/// </summary>
public class KQ_MiniGameReward : KQ_SimpleComp
{
    private const float PickSeconds = 0.2f;

    /// <summary>Each with move, scale and turn tweens, a timer and its index.</summary>
    [Needed]
    public SceneObject[] m_vCards = [];

    /// <summary>The slots on the faces.</summary>
    [Needed]
    public KQ_ItemCtrl[] m_vIconCards = [];

    /// <summary>What is shown and hidden with each slot.</summary>
    [Needed]
    public SceneObject[] m_vFaces = [];

    [Needed]
    public Label[] m_vNames = [];

    /// <summary>Each with a fade.</summary>
    [Needed]
    public SceneObject[] m_vIconCardBack = [];

    [Needed]
    public TouchArea[] m_vCardCollider = [];

    /// <summary>The place and size that the picked card takes.</summary>
    public SceneObject? m_vRewardEndTransform;

    /// <summary>Those of the other cards.</summary>
    [Needed]
    public SceneObject[] m_vFakeEndTransform = [];

    public SceneObject? m_vHitSound;

    public SceneObject?[]? m_vHitEffects;

    public LocalizedLabel? m_vTitleLocalize;

    /// <summary>Shown once the cards are dealt; its timer starts the mixing.</summary>
    public SceneObject? m_vDealt;

    /// <summary>Shown while a card can be picked.</summary>
    public SceneObject? m_vPrompt;

    /// <summary>Hidden from the dealing until the reveal, so that rows which cannot be dealt leave a way out.</summary>
    public SceneObject? m_vCloseButton;

    private int m_iRewardIndex;
    private KQ_MiniGameRewardDATA? m_vRewardData;
    private KQ_MiniGameRewardDATA[] m_vFakeDATAs = [];
    private bool m_bFirstFinish = true;
    private bool m_bEnd;
    private Vector3[] m_vMingleCardPositions = [];
    private SHOW_ACTION_TYPE m_eACTION_TYPE;

    /// <summary>Opens it over the current screen; none if that cannot be done.</summary>
    public static KQ_MiniGameReward? Open(JsonNode? vDATA, SHOW_ACTION_TYPE eACTION_TYPE)
    {
        var vView = KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.AddPopup<KQ_MiniGameReward>(KQ_Constant.m_strMiniGameReward)
            .OrNull();
        vView?.ResetCTRL(vDATA, eACTION_TYPE);
        return vView;
    }

    public static T[] Shuffle<T>(T[] vDATAs)
    {
        for (var i = 0; i < vDATAs.Length; i++)
        {
            var iOther = LocalRandom.Range(0, vDATAs.Length);
            (vDATAs[i], vDATAs[iOther]) = (vDATAs[iOther], vDATAs[i]);
        }

        return vDATAs;
    }

    public void ResetCTRL(JsonNode? vDATA, SHOW_ACTION_TYPE eACTION_TYPE)
    {
        m_eACTION_TYPE = eACTION_TYPE;
        var bTraining = eACTION_TYPE == SHOW_ACTION_TYPE.MiniGame;
        ResetLocalizeKEY(m_vTitleLocalize, bTraining ? "text_key_ui_mini_game_reward" : "text_key_ui_melee_reward_box");

        KQ_MiniGameRewardDATA[] vRows = [.. vDATA?.Select(KQ_MiniGameRewardDATA.Of) ?? []];
        m_vRewardData = vRows.LastOrDefault(vRow => vRow.btFake == 0);
        m_vFakeDATAs = Array.FindAll(vRows, vRow => vRow.btFake != 0);
        KQ_UIBase.a_vCurrentUI.OrNull()?.HideMenu(true);
        if (m_vRewardData == null || m_vFakeDATAs.Length != m_vCards.Length - 1 || vRows.Length != m_vCards.Length)
        {
            ShowOnlyReward();
            return;
        }

        ResetCard(Shuffle(vRows));
        m_vCloseButton.OrNull()?.SetActive(false);
        m_vDealt.OrNull()?.SetActive(true);
    }

    public void ResetCard(KQ_MiniGameRewardDATA[] vDATAs)
    {
        foreach (var (i, vData) in vDATAs.Index())
        {
            m_vIconCards[i].ResetRecourceItem(vData.m_eResourceType, vData.m_ResourceCount);
            ResetFormatKEY(m_vNames[i], KQ_ResourceData.GetData(vData.m_eResourceType)?.a_strNameKey);
        }
    }

    public void DoCardMingle()
    {
        foreach (var vCard in m_vCards)
        {
            vCard.Get<TurnTween>().OrNull()?.PlayForward();
            vCard.Get<KQ_TimerCtrl>().OrNull()?.Enabled = true;
        }
    }

    public void CardChange(KQ_IndexCtrl vCard) => ShowSide(vCard.a_iIndex, bFace: false);

    public void ShuffleCardPosition()
    {
        foreach (var (vCard, vPlace) in m_vCards.Zip(Shuffle(CardPositions())))
            vCard.LocalPosition = vPlace;
    }

    public void DoCardGather()
    {
        ShuffleCardPosition();
        m_vMingleCardPositions = CardPositions();
        foreach (var (vCard, vPlace) in m_vCards.Zip(m_vMingleCardPositions))
            Travel(vCard, vPlace, MoveOf(vCard).Delay, bForward: true);
    }

    /// <summary>The cards leave in the opposite order to their arrival.</summary>
    public void DoCardDisperse()
    {
        if (!m_vRewardEndTransform.Exists())
            return;

        ShuffleCardPosition();
        float[] fDelays = [.. m_vCards.Select(vCard => MoveOf(vCard).Delay).Reverse()];
        foreach (var (vCard, vPlace, fDelay) in m_vCards.Zip(Shuffle(m_vMingleCardPositions), fDelays))
            Travel(vCard, vPlace, fDelay, bForward: false);
    }

    /// <summary>For the end of one card's move: the gathering only arms it, the spreading opens the cards.</summary>
    public void OnCardCollider()
    {
        m_bFirstFinish = !m_bFirstFinish;
        if (m_bFirstFinish)
            AllowPick(true);
    }

    /// <summary>For the keys: the card that lies at this place, counted from the left.</summary>
    public void PickAt(int iPlace)
    {
        if (
            m_vCardCollider.OrderBy(vArea => vArea.Owner.Position.X).ElementAtOrDefault(iPlace) is
            { Enabled: true } vArea
        )
        {
            vArea.Owner.Get<Button>().OrNull()?.OnClick();
        }
    }

    public void DoPick(KQ_IndexCtrl vCard)
    {
        if (m_vRewardData == null || m_vRewardEndTransform.OrNull() is not { } vEnd)
            return;

        m_iRewardIndex = vCard.a_iIndex;
        m_vRewardEndTransform = null;
        AllowPick(false);
        ResetCard([.. Shuffle(m_vFakeDATAs)[..m_iRewardIndex], m_vRewardData, .. m_vFakeDATAs[m_iRewardIndex..]]);

        var vPicked = m_vCards[m_iRewardIndex];
        var (vMove, vScale) = (MoveOf(vPicked), ScaleOf(vPicked));
        (vMove.From, vMove.To, vMove.Duration, vMove.Delay) = (
            vPicked.LocalPosition,
            vEnd.LocalPosition,
            PickSeconds,
            0
        );
        (vScale.From, vScale.To, vScale.Duration, vScale.Delay) = (vPicked.LocalScale, vEnd.LocalScale, PickSeconds, 0);
        vMove.Restart();
        vScale.Restart();
        foreach (var vBack in m_vIconCardBack.Where((_, i) => i != m_iRewardIndex))
            vBack.Get<FadeTween>().OrNull()?.PlayForward();
    }

    public void OnCardOpen(KQ_IndexCtrl vCard)
    {
        // The card itself still stands turned over.
        ShowSide(vCard.a_iIndex, bFace: true);
        m_vFaces[vCard.a_iIndex].LocalEuler = new Vector3(0, 180, 0);
        m_vCloseButton.OrNull()?.SetActive(true);
        if (m_vRewardData is not { btHIT: 1 } vReward)
            return;

        m_vHitSound.OrNull()?.SetActive(true);
        m_vHitEffects.At(vCard.a_iIndex).OrNull()?.SetActive(true);
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Resource,
            SHOW_KIND.Level,
            m_eACTION_TYPE,
            (int)vReward.m_eResourceType,
            vReward.m_ResourceCount
        );
    }

    public void ResetFakePosition()
    {
        if (m_bEnd)
            return;

        m_bEnd = true;
        foreach (
            var (i, vEnd) in Enumerable
                .Range(0, m_vCards.Length)
                .Where(i => i != m_iRewardIndex)
                .Zip(m_vFakeEndTransform)
        )
        {
            m_vCards[i].SetLocal(vEnd.LocalPosition, Rotations.FromEuler(new Vector3(0, 0, 20)), vEnd.LocalScale);
            ShowSide(i, bFace: true);
        }
    }

    public void DoClose()
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        vScreen?.HideMenu(false);
        vScreen?.DestroyUI(Owner);
    }

    private static MoveTween MoveOf(SceneObject vCard) => vCard.Get<MoveTween>()!;

    private static ScaleTween ScaleOf(SceneObject vCard) => vCard.Get<ScaleTween>()!;

    private static void Travel(SceneObject vCard, Vector3 vPlace, float fDelay, bool bForward)
    {
        var (vMove, vScale) = (MoveOf(vCard), ScaleOf(vCard));
        (vMove.From, vMove.Delay, vScale.Delay) = (vPlace, fDelay, fDelay);
        vMove.Play(bForward);
        vScale.Play(bForward);
    }

    private Vector3[] CardPositions() => Array.ConvertAll(m_vCards, vCard => vCard.LocalPosition);

    private void ShowSide(int iCard, bool bFace)
    {
        m_vFaces[iCard].SetActive(bFace);
        m_vIconCardBack[iCard].SetActive(!bFace);
    }

    private void AllowPick(bool bAllow)
    {
        Array.ForEach(m_vCardCollider, vArea => vArea.Enabled = bAllow);
        m_vPrompt.OrNull()?.SetActive(bAllow);
    }

    private void ShowOnlyReward()
    {
        foreach (var vCard in m_vCards.Skip(m_vRewardData == null ? 0 : 1))
            vCard.SetActive(false);
        if (m_vRewardData == null)
            return;

        m_vCards[0].LocalPosition = m_vRewardEndTransform.OrNull()?.LocalPosition ?? Vector3.Zero;
        ResetCard([m_vRewardData]);
    }
}
