-- The last kdoId ever given: what refers to a deleted person must never meet another one.

create table kdOsobaId (
    kdiLast int not null
)
GO
insert into kdOsobaId (kdiLast) values (0)
GO
