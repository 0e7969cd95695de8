using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Orvane.Service;

/// <summary>Why the service can't start. The numbers are the exit codes of its process.</summary>
public enum ServiceError
{
    Other = 1,
    CannotWrite = 4,
    DamagedData = 5,
    NewerData = 6,
}

/// <summary>The service can't start; the message holds the technical reason.</summary>
public sealed class ServiceException(ServiceError error, string message) : IOException(message)
{
    public ServiceError Error => error;

    /// <summary>From the form in which a running service tells its clients.</summary>
    public static ServiceException? FromLine(string line) =>
        line.Split(' ', 2) is [var number, var message] && int.TryParse(number, out int code)
            ? new(ErrorOf(code), message)
            : null;

    public string ToLine() => $"{(int)error} {Message.ReplaceLineEndings(" ")}\n";

    /// <summary>A process that was killed ends with a code of the system's.</summary>
    public static ServiceError ErrorOf(int exitCode) =>
        Enum.IsDefined((ServiceError)exitCode) ? (ServiceError)exitCode : ServiceError.Other;

    public static ServiceError ErrorOf(Exception failure) =>
        failure switch
        {
            ServiceException known => known.Error,
            SqliteException { SqliteErrorCode: SQLITE_CORRUPT or SQLITE_NOTADB } => ServiceError.DamagedData,
            SqliteException { SqliteErrorCode: SQLITE_FULL or SQLITE_IOERR or SQLITE_READONLY or SQLITE_CANTOPEN } =>
                ServiceError.CannotWrite,
            IOException or UnauthorizedAccessException => ServiceError.CannotWrite,
            _ => ServiceError.Other,
        };
}
