using System.Text;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>Checks the tables and writes the encrypted table files: the global ones and one for each level.</summary>
internal sealed class TableStep : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Write;

    public override void Run(ContentBuild build)
    {
        var tables = new TableSet(build);
        if (tables.IsEmpty)
            return;
        foreach (var rule in AllOfKind<TableRule>())
            rule.Run(tables, build);

        Parallel.ForEach(KQ_ChartFILE.a_vGlobalFILEs, file => Publish(build, tables, file, null));
        Parallel.ForEach(tables.Levels, level => Publish(build, tables, KQ_ChartFILE.OfLevel(level), level));
        PublishForService(build, tables);
    }

    private static void PublishForService(ContentBuild build, TableSet tables)
    {
        var document = JsonNode.Object();
        foreach (var (name, rows) in tables.OfService)
            document[name] = JsonNode.Array(rows.Select(row => row.ToJson()));
        string text = document.ToString();
        build.Publish(KQ_ChartFILE.m_strServiceFile, ContentBuild.FingerprintOf([text]), () =>
            Encoding.UTF8.GetBytes(text)
        );
    }

    private static void Publish(ContentBuild build, TableSet tables, KQ_ChartFILE file, string? level)
    {
        var document = JsonNode.Object();
        foreach (var (name, type) in file.m_vChartNames.Zip(file.m_vChartTypes))
            document[name] = JsonNode.Array(tables.Rows(type, level).Select(row => row.ToJson()));

        string path = KQ_ChartMGR.m_strCHART_PATH.TrimStart('/') + file.m_strFileName + KQ_ChartMGR.m_strChartExt;
        build.Publish(path, ContentBuild.FingerprintOf([document.ToString()]), () =>
            DataFile.Encode(document, DataFile.PassPhraseOf(path))
        );
    }
}
