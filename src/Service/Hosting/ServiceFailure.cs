using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Orvane.Service;

/// <summary>Why the service can't start. The numbers are the exit codes of its process.</summary>
public enum ServiceTrouble
{
    Other = 1,
    CannotWrite = 4,
    DamagedData = 5,
    NewerData = 6,
}

/// <summary>The service can't start; the message holds the technical reason.</summary>
public sealed class ServiceFailure(ServiceTrouble trouble, string message) : IOException(message)
{
    public ServiceTrouble Trouble => trouble;

    /// <summary>From the form in which a running service tells its clients.</summary>
    public static ServiceFailure? FromLine(string line) =>
        line.Split(' ', 2) is [var number, var message] && int.TryParse(number, out int code) ? new(TroubleOf(code), message) : null;

    public string ToLine() => $"{(int)trouble} {Message.ReplaceLineEndings(" ")}\n";

    /// <summary>A process that was killed ends with a code of the system's.</summary>
    public static ServiceTrouble TroubleOf(int exitCode) =>
        Enum.IsDefined((ServiceTrouble)exitCode) ? (ServiceTrouble)exitCode : ServiceTrouble.Other;

    public static ServiceTrouble TroubleOf(Exception failure) => failure switch
    {
        ServiceFailure known => known.Trouble,
        SqliteException { SqliteErrorCode: SQLITE_CORRUPT or SQLITE_NOTADB } => ServiceTrouble.DamagedData,
        SqliteException { SqliteErrorCode: SQLITE_FULL or SQLITE_IOERR or SQLITE_READONLY or SQLITE_CANTOPEN } =>
            ServiceTrouble.CannotWrite,
        IOException or UnauthorizedAccessException => ServiceTrouble.CannotWrite,
        _ => ServiceTrouble.Other,
    };
}
