namespace Orvane.Game;

/// <summary>Signed numbers that fly together after a reinforcement. The last to arrive is the real change.</summary>
public class KQ_ReinforceDirectCtrl : KQ_SimpleComp
{
    /// <summary>The last one is the real number.</summary>
    [Needed]
    public KQ_ReinforceDirectItemCtrl[] m_vItemCtrl = [];

    /// <summary>
    /// The places from which the numbers start. This and the three lists below have an entry for each number.
    /// </summary>
    [Needed]
    public SceneObject[] m_vTransform = [];

    /// <summary>What the decoys show. Both signs must be among them.</summary>
    [Needed]
    public int[] m_iPremiumNumber = [];

    [Needed]
    public int[] m_iNormalNumber = [];

    [Needed]
    public float[] m_fDelay = [];
    public float m_fRealDelay;
    public Vector3 m_vecToPosition;

    private KQ_ReinforceItemCtrl? m_vParent;
    private int m_iChange;

    public static void PlayResultSound(int iChange) => Sounds.Play(iChange > 0 ? "ui_forge_good" : "ui_forge_bad");

    public void ResetCtrl(KQ_ReinforceItemCtrl? vReinforceCtrl, int iNumber, bool bPremium)
    {
        (m_vParent, m_iChange) = (vReinforceCtrl, iNumber);
        int[] vTable = bPremium ? m_iPremiumNumber : m_iNormalNumber;
        var (vPlaces, vDelays, vNumbers) = (Shuffled(m_vTransform), Shuffled(m_fDelay), Shuffled(vTable));

        // Whatever arrives together with the real number must not be taken for it.
        int[] vRivals = [.. vTable.Where(iOne => iNumber > 0 ? iOne < 0 : iOne > 0).Distinct()];
        foreach (var (i, vItem) in m_vItemCtrl.Index())
        {
            bool bReal = i == m_vItemCtrl.Length - 1;
            bool bRival = !bReal && vDelays[i] == m_fRealDelay;
            vItem.ResetITEM(
                bReal ? iNumber
                : bRival ? vRivals[LocalRandom.Range(0, vRivals.Length)]
                : vNumbers[i]
            );
            vItem.Fly(vPlaces[i].LocalPosition, m_vecToPosition, bReal ? m_fRealDelay : vDelays[i], bSounds: !bRival);
        }
    }

    /// <summary>Called at the end of the flight, or by a tap that cuts it short.</summary>
    public void OnEnd()
    {
        if (m_vParent.OrNull() is not { } vPanel)
            return;

        m_vParent = null;
        vPanel.ResetINFO(true, m_iChange);
        if (m_iChange > 0 && vPanel.a_vItem is { } vItem)
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Item,
                SHOW_KIND.Reinforce_level,
                SHOW_ACTION_TYPE.None,
                vItem.a_iReinforce,
                vItem
            );
        }
    }

    /// <summary>Equal weights for drawing so many things in a random order.</summary>
    private static int[] GetRandomList(int iCount) => [.. Enumerable.Repeat(1, iCount), 0];

    private static T[] Shuffled<T>(T[] vValues) =>
        [.. KQ_Util.Pick(GetRandomList(vValues.Length), vValues.Length)!.Select(i => vValues[i])];
}

public class KQ_ReinforceDirectItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vPlus = null!;

    [Needed]
    public Sprite m_vMinus = null!;

    [Needed]
    public Sprite m_vNumber = null!;

    [Needed]
    public MoveTween m_vFlight = null!;

    private bool m_bSounds;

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

    public void Fly(Vector3 vFrom, Vector3 vTo, float fDelay, bool bSounds)
    {
        (m_vFlight.From, m_vFlight.To, m_vFlight.Delay, m_bSounds) = (vFrom, vTo, fDelay, bSounds);
        m_vFlight.Restart();
    }

    public void OnArrive()
    {
        if (m_bSounds)
            Sounds.Play("ui_count");
    }
}

/// <summary>Lists the chance of reaching each step from the second on.</summary>
public class KQ_ReinforceRateCtrl : KQ_SimpleComp
{
    private const int FirstListedStep = 2;

    [Needed]
    public ListView m_vList = null!;

    /// <summary>By a step's colour index, of which 0 is a plain row.</summary>
    [Needed]
    public Colour[] m_vColor = [];

    /// <param name="iReached">The row after this step is marked.</param>
    public void ResetLabel(int iReached)
    {
        m_vList.Show<ReinforceRateRow>(KQ_ReinforceData.a_vDATA.Count - FirstListedStep + 1, (vRow, i) =>
        {
            LabelSetting(vRow, i + FirstListedStep);
            vRow.m_vNext.SetActive(i + FirstListedStep == iReached + 1);
        });

        // The next step, and two more to look forward to.
        m_vList.ScrollIntoView(Math.Min(iReached + 1, m_vList.Count - 1));
    }

    private void LabelSetting(ReinforceRateRow vRow, int iStep)
    {
        var vData = KQ_ReinforceData.GetData(iStep)!;
        vRow.m_vStep.Text = $"+{iStep}";
        vRow.m_vRate.Text = vData.a_btPremium == 1 ? TextFormatter.NoValue : $"{vData.a_btRate}%";
        vRow.m_vPremiumRate.Text = $"{Reinforcement.ChanceOf(KQ_ReinforceCostType.premium, vData)}%";
        vRow.m_vStep.Colour =
            vRow.m_vRate.Colour =
            vRow.m_vPremiumRate.Colour =
                m_vColor[Math.Min(vData.a_btColorIndex, m_vColor.Length - 1)];
    }
}

public class ReinforceRateRow : KQ_SimpleComp
{
    [Needed]
    public Label m_vStep = null!;

    [Needed]
    public Label m_vRate = null!;

    [Needed]
    public Label m_vPremiumRate = null!;

    [Needed]
    public SceneObject m_vNext = null!;
}
