using System.Collections.Frozen;
using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Orvane.Game;

/// <summary>The base class of all table rows.</summary>
public class KQ_ChartData
{
    /// <summary>The row class of each table. They are found by their <see cref="ChartRowAttribute"/>.</summary>
    private static readonly FrozenDictionary<KQ_ChartType, Type> m_dicRowClasses = typeof(KQ_ChartData)
        .Assembly.GetTypes()
        .Where(vClass =>
            vClass.IsSubclassOf(typeof(KQ_ChartData)) && vClass.IsDefined(typeof(ChartRowAttribute), inherit: false)
        )
        .ToFrozenDictionary(vClass => vClass.GetCustomAttribute<ChartRowAttribute>()!.Type);

    protected KQ_TriggerData[]?[]? m_vTriggers;
    protected int m_iID;

    /// <summary>
    /// For rows of a level: the parts of the level's script that belong to the row. The index is a
    /// <see cref="KQ_TriggerType"/>.
    /// </summary>
    public KQ_TriggerData[]?[]? a_vTriggers
    {
        get => m_vTriggers;
        set => m_vTriggers = value;
    }
    public int a_iID => m_iID;

    /// <summary>Returns the row class of a table, or null if the table has none.</summary>
    public static Type? FindRowClass(KQ_ChartType eType) => m_dicRowClasses.GetValueOrDefault(eType);

    /// <summary>Creates an empty row. Returns null if the table has no row class.</summary>
    public static KQ_ChartData? CreateChartData(KQ_ChartType eType) =>
        FindRowClass(eType) is { } vClass ? (KQ_ChartData?)Activator.CreateInstance(vClass) : null;

    /// <summary>Creates a row and reads its columns. Returns null if the table has no row class.</summary>
    public static KQ_ChartData? CreateChartData(KQ_ChartType eType, JsonNode vData)
    {
        var vRow = CreateChartData(eType);
        vRow?.Load(vData);
        return vRow;
    }

    /// <summary>Adds the row to its table. Rows without an id are left out.</summary>
    public virtual void RegData(KQ_ChartDB vDB)
    {
        if (m_iID > 0)
            vDB.PushData(this);
    }

    /// <summary>
    /// Reads the row. Classes override this method if <see cref="ReadColumns"/> cannot read everything, for example
    /// arrays.
    /// </summary>
    public virtual void Load(JsonNode vData) => ReadColumns(vData);

    public KQ_TriggerData[]? GetTriggers(KQ_TriggerType eType) =>
        (int)eType < m_vTriggers?.Length ? m_vTriggers[(int)eType] : null;

    /// <summary>
    /// Reads the columns into the members with the same names. The build generates an override for each row class.
    /// <list type="bullet">
    /// <item>It sets all fields, and properties with a private setter.</item>
    /// <item>"m_iPrice", "a_iPrice" and "Price" read the column "iPrice".</item>
    /// <item>The columns of booleans and enumerations begin with "bt".</item>
    /// <item>A vector has three columns, whose names end in X, Y and Z.</item>
    /// <item>If a row does not have a column, the member keeps its initial value, or becomes null if it can be
    /// null.</item>
    /// </list>
    /// <see cref="ColumnAttribute"/> and <see cref="NoColumnAttribute"/> mark exceptions.
    /// </summary>
    protected virtual void ReadColumns(JsonNode vData) => m_iID = Read(vData, "iID", m_iID);

    // The last parameter of each method is the result for rows that do not have the column.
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

    /// <summary>Reads a vector from three columns. Their names end in X, Y and Z.</summary>
    protected static Vector3 Read(JsonNode vData, string strColumn, Vector3 vAbsent) =>
        new(
            Read(vData, strColumn + "X", vAbsent.X),
            Read(vData, strColumn + "Y", vAbsent.Y),
            Read(vData, strColumn + "Z", vAbsent.Z)
        );

    /// <summary>Reads an array from several columns. Their names end in 0, 1, 2 and so on.</summary>
    protected static int[] ReadInts(JsonNode vData, string strColumn, int iCount) =>
        ReadRepeated(vData, strColumn, iCount, static (vRow, strKey) => KQ_JSONCtrl.GetINT(vRow, strKey, 0));

    protected static float[] ReadFloats(JsonNode vData, string strColumn, int iCount) =>
        ReadRepeated(vData, strColumn, iCount, static (vRow, strKey) => KQ_JSONCtrl.GetFLOAT(vRow, strKey, 0));

    protected static KQ_ItemGradeType[] ReadGrades(JsonNode vData, string strColumn, int iCount) =>
        ReadRepeated(vData, strColumn, iCount, static (vRow, strKey) =>
            (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vRow, strKey, 0)
        );

    /// <summary>Reads an array from several columns. Their names end in 0, 1, 2 and so on.</summary>
    /// <param name="vRead">Reads the column with the given name from a row.</param>
    protected static T[] ReadRepeated<T>(JsonNode vData, string strColumn, int iCount, Func<JsonNode, string, T> vRead)
    {
        var vValues = new T[Math.Max(0, iCount)];
        for (int i = 0; i < vValues.Length; i++)
            vValues[i] = vRead(vData, strColumn + i);
        return vValues;
    }

    protected static T[]? NullIfEmpty<T>(T[] vValues) => vValues.Length > 0 ? vValues : null;
}
