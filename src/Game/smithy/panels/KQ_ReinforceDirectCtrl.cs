namespace Orvane.Game;

/// <summary>
/// Suspense after a reinforcement: several numbers such as "+1" fly to the item. The last one to arrive is the number
/// of steps that the item has really gained or lost.
/// </summary>
public class KQ_ReinforceDirectCtrl : KQ_SimpleComp
{
    /// <summary>The numbers. The last one is the real result.</summary>
    [Needed]
    public KQ_ReinforceDirectItemCtrl[] m_vItemCtrl = [];

    /// <summary>Places from which the numbers can start. There must be one for each number.</summary>
    [Needed]
    public SceneObject[] m_vTransform = [];

    /// <summary>
    /// Values of the other numbers after a premium reinforcement, one for each number. Some must be positive and some
    /// negative.
    /// </summary>
    [Needed]
    public int[] m_iPremiumNumber = [];

    /// <summary>Values of the other numbers after a normal reinforcement, one for each number.</summary>
    [Needed]
    public int[] m_iNormalNumber = [];

    /// <summary>Seconds before the other numbers start, one for each number.</summary>
    [Needed]
    public float[] m_fDelay = [];

    /// <summary>Seconds before the real result starts.</summary>
    public float m_fRealDelay;

    /// <summary>Where the numbers fly.</summary>
    public Vector3 m_vecToPosition;

    // The panel that shows the result after the animation. Null once it has done that.
    private KQ_ReinforceItemCtrl? m_vParent;
    private int m_iChange;

    public void PlayResultSound() => Sounds.Play(m_iChange > 0 ? "ui_forge_good" : "ui_forge_bad");

    /// <summary>
    /// Starts the animation after an attempt to reinforce an item. Random numbers fly to the item, and one of them is
    /// the real result: the number of steps that the item has gained.
    /// </summary>
    /// <param name="iNumber">The real result. Negative if the item has lost steps.</param>
    public void ResetCtrl(KQ_ReinforceItemCtrl? vReinforceCtrl, int iNumber, bool bPremium)
    {
        m_vParent = vReinforceCtrl;
        m_iChange = iNumber;
        var vPlaces = Shuffle(m_vTransform);
        LaunchFakeNumbers(bPremium ? m_iPremiumNumber : m_iNormalNumber, vPlaces);

        var iReal = m_vItemCtrl.Length - 1;
        m_vItemCtrl[iReal].ResetITEM(iNumber);
        m_vItemCtrl[iReal].Fly(vPlaces[iReal].LocalPosition, m_vecToPosition, m_fRealDelay, bSounds: true);
    }

    /// <summary>Lets random numbers fly to the item, among which the real result is hidden.</summary>
    /// <param name="vNumbers">The numbers to choose from: how many steps an item can gain or lose.</param>
    private void LaunchFakeNumbers(int[] vNumbers, SceneObject[] vPlaces)
    {
        var vStartDelays = Shuffle(m_fDelay);
        var vShuffled = Shuffle(vNumbers);

        // The last control shows the real result, and all others get a fake number.
        var iFakeCount = m_vItemCtrl.Length - 1;
        for (var i = 0; i < iFakeCount; i++)
        {
            // A fake number that arrives together with the real result could be mistaken for it. So it gets the
            // opposite sign and makes no sound.
            var isSimultaneous = vStartDelays[i] == m_fRealDelay;
            m_vItemCtrl[i].ResetITEM(isSimultaneous ? DrawOppositeOfResult(vNumbers) : vShuffled[i]);
            m_vItemCtrl[i].Fly(vPlaces[i].LocalPosition, m_vecToPosition, vStartDelays[i], bSounds: !isSimultaneous);
        }
    }

    /// <summary>Returns a random number that is negative if the real result is positive, and the reverse.</summary>
    private int DrawOppositeOfResult(int[] vNumbers)
    {
        int[] vOpposite = [.. vNumbers.Where(iValue => m_iChange > 0 ? iValue < 0 : iValue > 0).Distinct()];
        return vOpposite[LocalRandom.Range(0, vOpposite.Length)];
    }

    /// <summary>Called when the animation has ended. Shows the result.</summary>
    public void OnEnd()
    {
        if (m_vParent.OrNull() is not { } vPanel)
            return;

        m_vParent = null;
        vPanel.ResetINFO(bEffect: true, m_iChange);
        if (m_iChange > 0 && vPanel.a_vItem is { } vItem)
            AnnounceInChat(vItem);
    }

    /// <summary>Tells other players in the chat about a high reinforcement.</summary>
    public static void AnnounceInChat(KQ_GearItem vItem) =>
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Item,
            SHOW_KIND.Reinforce_level,
            SHOW_ACTION_TYPE.None,
            vItem.a_iReinforce,
            vItem
        );

    /// <summary>
    /// Returns equal weights for <see cref="KQ_Util.Pick"/>, so that it returns all indices in random order.
    /// </summary>
    private static int[] GetRandomList(int iCount) => [.. Enumerable.Repeat(1, iCount), 0];

    private static T[] Shuffle<T>(T[] vValues) =>
        [.. KQ_Util.Pick(GetRandomList(vValues.Length), vValues.Length)!.Select(i => vValues[i])];
}

/// <summary>One of the numbers that fly over the screen.</summary>
public class KQ_ReinforceDirectItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vPlus = null!;

    [Needed]
    public Sprite m_vMinus = null!;

    /// <summary>The digit.</summary>
    [Needed]
    public Sprite m_vNumber = null!;

    [Needed]
    public MoveTween m_vFlight = null!;

    private bool m_bSounds;

    /// <summary>Shows a number with its sign, in green or red. 0 has no sign.</summary>
    public void ResetITEM(int iNumber)
    {
        m_vPlus.Owner.SetActive(iNumber > 0);
        m_vMinus.Owner.SetActive(iNumber < 0);
        m_vNumber.SpriteName = $"num_{Math.Abs(iNumber)}";
        if (iNumber == 0)
            m_vNumber.Owner.LocalPosition = Vector3.Zero;
        else
            m_vNumber.Colour = (iNumber > 0 ? m_vPlus : m_vMinus).Colour;
    }

    /// <summary>Lets the number fly from one place to another.</summary>
    /// <param name="fDelay">Seconds before it starts.</param>
    /// <param name="bSounds">True to play a sound when it arrives.</param>
    public void Fly(Vector3 vFrom, Vector3 vTo, float fDelay, bool bSounds)
    {
        m_vFlight.From = vFrom;
        m_vFlight.To = vTo;
        m_vFlight.Delay = fDelay;
        m_bSounds = bSounds;
        m_vFlight.Restart();
    }

    public void OnArrive()
    {
        if (m_bSounds)
            Sounds.Play("ui_count");
    }
}

/// <summary>Popup that lists the chances for all reinforcement steps.</summary>
public class KQ_ReinforceRateCtrl : KQ_SimpleComp
{
    /// <summary>The list begins with this step, because the first one never fails.</summary>
    private const int FirstListedStep = 2;

    [Needed]
    public ListView m_vList = null!;

    /// <summary>Colours of the rows. The table of reinforcements has an index for each step.</summary>
    [Needed]
    public Colour[] m_vColor = [];

    /// <summary>Fills the list, and marks the row of the item's next step.</summary>
    /// <param name="iReached">The reinforcement step of the item.</param>
    public void ResetLabel(int iReached)
    {
        var iNextStep = iReached + 1;
        var iRowCount = KQ_ReinforceData.a_vDATA.Count - FirstListedStep + 1;
        m_vList.Show<ReinforceRateRow>(iRowCount, (vRow, i) =>
        {
            var iStep = i + FirstListedStep;
            LabelSetting(vRow, iStep);
            vRow.m_vNext.SetActive(iStep == iNextStep);
        });

        // Also show the two steps after the next one.
        var iRowToShow = iNextStep - FirstListedStep + 2;
        m_vList.ScrollIntoView(Math.Min(iRowToShow, m_vList.Count - 1));
    }

    /// <summary>
    /// Shows the normal and the premium chance of a step. Some steps can only be reached with premium.
    /// </summary>
    private void LabelSetting(ReinforceRateRow vRow, int iStep)
    {
        var vData = KQ_ReinforceData.GetData(iStep)!;
        var isPremiumOnly = vData.a_btPremium == 1;
        vRow.m_vStep.Text = $"+{iStep}";
        vRow.m_vRate.Text = isPremiumOnly ? TextFormatter.NoValue : $"{vData.a_btRate}%";
        vRow.m_vPremiumRate.Text = $"{Reinforcement.GetChance(KQ_ReinforceCostType.premium, vData)}%";

        var vColour = m_vColor[Math.Min(vData.a_btColorIndex, m_vColor.Length - 1)];
        vRow.m_vStep.Colour = vColour;
        vRow.m_vRate.Colour = vColour;
        vRow.m_vPremiumRate.Colour = vColour;
    }
}

/// <summary>Row for one reinforcement step.</summary>
public class ReinforceRateRow : KQ_SimpleComp
{
    [Needed]
    public Label m_vStep = null!;

    [Needed]
    public Label m_vRate = null!;

    [Needed]
    public Label m_vPremiumRate = null!;

    /// <summary>Marks the next step of the item.</summary>
    [Needed]
    public SceneObject m_vNext = null!;
}
