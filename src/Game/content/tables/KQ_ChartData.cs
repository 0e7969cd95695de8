using System.Collections.Frozen;
using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Orvane.Game;

/// <summary>The base of every table row.</summary>
public class KQ_ChartData
{
    private static readonly FrozenDictionary<KQ_ChartType, Type> m_dicRowClasses = typeof(KQ_ChartData)
        .Assembly.GetTypes()
        .Where(vClass =>
            vClass.IsSubclassOf(typeof(KQ_ChartData)) && vClass.IsDefined(typeof(ChartRowAttribute), false)
        )
        .ToFrozenDictionary(vClass => vClass.GetCustomAttribute<ChartRowAttribute>()!.Type);

    protected KQ_TriggerData[]?[]? m_vTriggers;
    protected int m_iID;

    public KQ_TriggerData[]?[]? a_vTriggers
    {
        get => m_vTriggers;
        set => m_vTriggers = value;
    }
    public int a_iID => m_iID;

    public static KQ_ChartData? CreateChartData(KQ_ChartType eType) =>
        m_dicRowClasses.TryGetValue(eType, out var vClass) ? (KQ_ChartData?)Activator.CreateInstance(vClass) : null;

    /// <summary>A row of the table's row class, loaded from its columns.</summary>
    public static KQ_ChartData? CreateChartData(KQ_ChartType eType, JsonNode vData)
    {
        var vRow = CreateChartData(eType);
        vRow?.Load(vData);
        return vRow;
    }

    public virtual void RegData(KQ_ChartDB vDB)
    {
        if (m_iID > 0)
            vDB.PushData(this);
    }

    /// <summary>Takes over the columns. An override adds what is more than a column into a member.</summary>
    public virtual void Load(JsonNode vData) => ReadColumns(vData);

    public KQ_TriggerData[]? GetTriggers(KQ_TriggerType eType) =>
        (int)eType < m_vTriggers?.Length ? m_vTriggers[(int)eType] : null;

    /// <summary>
    /// The build writes an override for each row class: its fields, and the properties that only it sets, take the
    /// columns of their names. "m_iPrice", "a_iPrice" and "Price" read "iPrice"; flags and enumerations begin with
    /// "bt", vectors are three columns with X, Y and Z. What a row lacks leaves its member as it begins, or null if
    /// that is allowed. <see cref="ColumnAttribute"/> and <see cref="NoColumnAttribute"/> mark the exceptions.
    /// </summary>
    protected virtual void ReadColumns(JsonNode vData) => m_iID = Read(vData, "iID", m_iID);

    protected static int Read(JsonNode vData, string strColumn, int iAbsent) =>
        KQ_JSONCtrl.GetINT(vData, strColumn, iAbsent);

    protected static long Read(JsonNode vData, string strColumn, long lAbsent) =>
        KQ_JSONCtrl.GetLONG(vData, strColumn, lAbsent);

    protected static byte Read(JsonNode vData, string strColumn, byte btAbsent) =>
        KQ_JSONCtrl.GetBYTE(vData, strColumn, btAbsent);

    protected static float Read(JsonNode vData, string strColumn, float fAbsent) =>
        KQ_JSONCtrl.GetFLOAT(vData, strColumn, fAbsent);

    protected static bool Read(JsonNode vData, string strColumn, bool bAbsent) =>
        KQ_JSONCtrl.GetBYTE(vData, strColumn, bAbsent ? (byte)1 : (byte)0) != 0;

    [return: NotNullIfNotNull(nameof(strAbsent))]
    protected static string? Read(JsonNode vData, string strColumn, string? strAbsent) =>
        KQ_JSONCtrl.GetData(vData, strColumn) ?? strAbsent;

    /// <summary>Reads the three columns whose names are the given one followed by X, Y and Z.</summary>
    protected static Vector3 Read(JsonNode vData, string strColumn, Vector3 vAbsent) =>
        new(
            Read(vData, strColumn + "X", vAbsent.X),
            Read(vData, strColumn + "Y", vAbsent.Y),
            Read(vData, strColumn + "Z", vAbsent.Z)
        );

    /// <summary>Reads a repeated column: the name followed by 0, 1, 2 and so on.</summary>
    protected static int[] ReadInts(JsonNode vData, string strColumn, int iCount) =>
        ReadRepeated(vData, strColumn, iCount, static (vRow, strKey) => KQ_JSONCtrl.GetINT(vRow, strKey, 0));

    protected static float[] ReadFloats(JsonNode vData, string strColumn, int iCount) =>
        ReadRepeated(vData, strColumn, iCount, static (vRow, strKey) => KQ_JSONCtrl.GetFLOAT(vRow, strKey, 0));

    protected static KQ_ItemGradeType[] ReadGrades(JsonNode vData, string strColumn, int iCount) =>
        ReadRepeated(vData, strColumn, iCount, static (vRow, strKey) =>
            (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vRow, strKey, 0)
        );

    protected static T[] ReadRepeated<T>(JsonNode vData, string strColumn, int iCount, Func<JsonNode, string, T> vRead)
    {
        var vValues = new T[Math.Max(0, iCount)];
        for (int i = 0; i < vValues.Length; i++)
            vValues[i] = vRead(vData, strColumn + i);
        return vValues;
    }

    protected static T[]? NullIfEmpty<T>(T[] vValues) => vValues.Length > 0 ? vValues : null;
}
